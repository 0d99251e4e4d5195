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

/** The insets of the device itself, for a layer that is opened from a part of the screen with other insets. */
export const DeviceInsets = createContext<EdgeInsets | null>(null);

interface LayerProps extends ModalProps {
  /** Called when the user presses the system's back button and, unless the layer `waits`, when another screen opens. */
  onRequestClose?: () => void;
  /**
   * The layer is only hidden, and not closed, while another screen shows. This is for a form whose owner, not its content,
   * holds what was entered.
   */
  waits?: boolean;
}

/**
 * Lies over the whole screen, also over what floats above the tabs. Its content gets only the device's own insets. Toasts
 * and a crew's alerts show on the layer.
 */
export function Layer({ children, visible = true, waits = false, ...modal }: LayerProps) {
  const [isAway, setAway] = useState(false);
  const makeWay = useEffectEvent(() => {
    if (waits) setAway(true);
    else if (visible) modal.onRequestClose?.();
  });
  // A notification or the browser's back button may lead to another screen, which the layer would cover.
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

/**
 * Wraps the content of a layer. Content whose frame already keeps it from the screen's edges gets no insets. Other content
 * needs `isFramed={false}`.
 */
export function WithinEdges({ isFramed = true, children }: { isFramed?: boolean; children: ReactNode }) {
  const insets = useSafeAreaInsets();
  return (
    <SafeAreaInsetsContext.Provider value={isFramed ? NO_INSETS : insets}>
      {children}
    </SafeAreaInsetsContext.Provider>
  );
}
