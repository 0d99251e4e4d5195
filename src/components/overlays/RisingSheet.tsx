import { useEffect, useState, type ReactNode } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Column } from '../basics/Box';
import { Layer } from './Layer';
import { SheetHandle } from './SheetHandle';
import { useSheetColumnStyle } from './sheetColumn';
import { CloseAtEnd, TapBeside } from './sheetExits';

interface RisingSheetProps extends PanelProps {
  visible: boolean;
  /** Called when the user presses the system's back button, and when another screen opens. */
  onRequestClose?: () => void;
}

interface PanelProps {
  /** Called for a tap beside the sheet or on the button at its end, and in place of `onRequestClose` if that isn't given. */
  onClose: () => void;
  /** The greatest part of the window's height that the sheet takes. */
  mostHeight?: `${number}%`;
  children: ReactNode;
}

/**
 * A sheet as tall as its content, which springs up over the dimmed screen. The content is mounted anew each time the sheet
 * opens.
 */
export function RisingSheet({ visible, onRequestClose, ...panel }: RisingSheetProps) {
  return (
    <Layer
      visible={visible}
      transparent
      animationType="none"
      onRequestClose={onRequestClose ?? panel.onClose}
    >
      {visible && <RisingPanel {...panel} />}
    </Layer>
  );
}

const RISE = 500;

function RisingPanel({ onClose, mostHeight = '85%', children }: PanelProps) {
  const [dim] = useState(() => new Animated.Value(0));
  const [below] = useState(() => new Animated.Value(RISE));
  const column = useSheetColumnStyle();
  const insets = useSafeAreaInsets();
  useEffect(() => {
    const rising = Animated.parallel([
      Animated.timing(dim, { toValue: 1, duration: 220, useNativeDriver: true }),
      Animated.spring(below, { toValue: 0, damping: 26, stiffness: 300, mass: 0.8, useNativeDriver: true }),
    ]);
    rising.start();
    return () => rising.stop();
  }, [dim, below]);

  return (
    <View style={{ flex: 1, justifyContent: 'flex-end' }}>
      <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: '#0000008C', opacity: dim }]}>
        <TapBeside onClose={onClose} />
      </Animated.View>
      <Animated.View style={[column, { maxHeight: mostHeight, transform: [{ translateY: below }] }]}>
        <Column
          background="surface"
          style={{
            flexShrink: 1,
            borderTopLeftRadius: 24,
            borderTopRightRadius: 24,
            overflow: 'hidden',
            paddingBottom: insets.bottom,
          }}
        >
          <SheetHandle />
          {children}
          <CloseAtEnd onClose={onClose} />
        </Column>
      </Animated.View>
    </View>
  );
}
