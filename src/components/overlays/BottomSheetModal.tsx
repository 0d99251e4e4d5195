import { useEffect, useEffectEvent, useRef, type ReactNode } from 'react';
import { KeyboardAvoidingView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Column } from '../basics/Box';
import type { ColorValue } from '../basics/useColor';
import { Layer, WithinEdges } from './Layer';

const SLIDE_MS = 300;

interface BottomSheetModalProps {
  visible: boolean;
  /** Called when the user presses the system's back button, and when another screen opens. */
  onClose: () => void;
  /** Called when the sheet has gone, and another modal may open. */
  onDismiss?: () => void;
  backgroundColor?: ColorValue;
  children: ReactNode;
}

/** A sheet over the whole screen that slides up, for forms, pickers and details. */
export function BottomSheetModal({
  visible,
  onClose,
  onDismiss,
  backgroundColor = 'surface',
  children,
}: BottomSheetModalProps) {
  useDismissed(visible, onDismiss);
  return (
    <Layer visible={visible} animationType="slide" onRequestClose={onClose}>
      <SheetFrame backgroundColor={backgroundColor}>{children}</SheetFrame>
    </Layer>
  );
}

function SheetFrame({ backgroundColor, children }: { backgroundColor: ColorValue; children: ReactNode }) {
  const insets = useSafeAreaInsets();
  return (
    <Column
      fill
      background={backgroundColor}
      style={{ paddingTop: insets.top, paddingBottom: insets.bottom }}
    >
      <KeyboardAvoidingView behavior="padding" style={{ flex: 1 }}>
        <WithinEdges>{children}</WithinEdges>
      </KeyboardAvoidingView>
    </Column>
  );
}

/** Android doesn't report when a modal has gone, so this waits for as long as the sheet slides. */
function useDismissed(visible: boolean, onDismiss?: () => void) {
  const wasVisible = useRef(false);
  const dismissed = useEffectEvent(() => onDismiss?.());
  useEffect(() => {
    if (visible) {
      wasVisible.current = true;
    } else if (wasVisible.current) {
      wasVisible.current = false;
      const timer = setTimeout(dismissed, SLIDE_MS);
      return () => clearTimeout(timer);
    }
  }, [visible]);
}
