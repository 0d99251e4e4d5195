import { NavigationContext } from '@react-navigation/native';
import { createContext, useContext, useEffect, useEffectEvent, useState, type ReactNode } from 'react';
import { Modal, type ModalProps } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets, type EdgeInsets } from 'react-native-safe-area-context';

import { AboveHeader } from '@/contexts/shell/HeaderProvider';
import { useOpenLayer } from '@/contexts/shell/openLayers';

import { SettledTaps } from '../screen/SettledTaps';
import { ToastOutlet } from './AppToastProvider';
import { InFrontOutlet, isCovered } from './inFront';
import { OwnLists } from './ownLists';

const NO_INSETS: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 };

/** What the device itself covers, for a layer opened from a part of the screen that has other insets. */
export const DeviceInsets = createContext<EdgeInsets | null>(null);

interface LayerProps extends ModalProps {
  /** On the system's back, and when another screen comes. */
  onRequestClose?: () => void;
  /** It is only hidden while another screen shows: for a form whose owner, not its content, holds what was entered. */
  waits?: boolean;
}

/**
 * Lies over the whole screen, also over what floats above the tabs. What it holds sees only the device's own insets,
 * and toasts and a crew's alerts show on it.
 */
export function Layer({ children, visible = true, waits = false, ...modal }: LayerProps) {
  const [isAway, setAway] = useState(false);
  const makeWay = useEffectEvent(() => {
    if (waits) setAway(true);
    else if (visible) modal.onRequestClose?.();
  });
  // A notification or a browser's back may lead to another screen, which it would cover.
  const navigation = useContext(NavigationContext);
  useEffect(() => navigation?.addListener('blur', () => makeWay()), [navigation]);
  useEffect(
    () => (waits ? navigation?.addListener('focus', () => setAway(false)) : undefined),
    [navigation, waits],
  );
  const isShown = visible && !isAway;
  useOpenLayer(isShown);
  return (
    <Modal
      statusBarTranslucent
      visible={isShown}
      {...modal}
      onRequestClose={() => isCovered() || modal.onRequestClose?.()}
    >
      <SettledTaps isShown={isShown}>
        <LayerContent>{children}</LayerContent>
      </SettledTaps>
    </Modal>
  );
}

function LayerContent({ children }: { children: ReactNode }) {
  const here = useSafeAreaInsets();
  const insets = useContext(DeviceInsets) ?? here;
  return (
    <AboveHeader>
      <DeviceInsets value={null}>
        <SafeAreaInsetsContext.Provider value={insets}>
          <OwnLists>{children}</OwnLists>
          <ToastOutlet />
          <InFrontOutlet />
        </SafeAreaInsetsContext.Provider>
      </DeviceInsets>
    </AboveHeader>
  );
}

/** For content whose frame keeps it from the edges already; one that doesn't do so always says when. */
export function WithinEdges({ isFramed = true, children }: { isFramed?: boolean; children: ReactNode }) {
  const insets = useSafeAreaInsets();
  return (
    <SafeAreaInsetsContext.Provider value={isFramed ? NO_INSETS : insets}>
      {children}
    </SafeAreaInsetsContext.Provider>
  );
}
