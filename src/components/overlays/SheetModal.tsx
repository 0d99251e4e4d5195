import type { ReactNode } from 'react';
import { View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { radii } from '@/theme/tokens';

import { Column } from '../basics/Box';
import type { ColorValue } from '../basics/useColor';
import { useResponsive } from '../screen/useResponsive';
import { Layer, WithinEdges } from './Layer';
import { useSheetColumnStyle } from './sheetColumn';

interface SheetModalProps {
  visible: boolean;
  /** Called when the user presses the system's back button and, unless the layer `waits`, when another screen opens. */
  onRequestClose: () => void;
  /** See `waits` of `Layer`. */
  waits?: boolean;
  /** How much of the window's height the sheet takes on a tablet. */
  tabletHeightFraction?: number;
  /**
   * The background of the sheet on a tablet. On a phone the content paints its own background, also under the status bar.
   */
  backgroundColor?: ColorValue;
  children: ReactNode;
}

/** A sheet that fills a phone's screen. On a tablet it stands at the bottom of the dimmed screen. */
export function SheetModal({ visible, onRequestClose, waits, ...frame }: SheetModalProps) {
  const { isTablet } = useResponsive();
  return (
    <Layer
      visible={visible}
      waits={waits}
      transparent={isTablet}
      animationType="slide"
      onRequestClose={onRequestClose}
    >
      <SheetFrame {...frame} />
    </Layer>
  );
}

/** Phones and tablets get the same elements, so that a browser window that is turned or resized keeps what was typed. */
function SheetFrame({
  tabletHeightFraction = 0.88,
  backgroundColor = 'surface',
  children,
}: Pick<SheetModalProps, 'tabletHeightFraction' | 'backgroundColor' | 'children'>) {
  const insets = useSafeAreaInsets();
  const { height, isTablet } = useResponsive();
  const column = useSheetColumnStyle();
  const tabletStyle: ViewStyle = {
    // Android first draws a layer without the room of the system's bars. A sheet with a fixed height would begin too far up
    // then, and its content would make room for a keyboard from there.
    flex: 1,
    marginTop: height - Math.round(height * tabletHeightFraction),
    paddingBottom: insets.bottom,
    borderTopLeftRadius: radii.lg,
    borderTopRightRadius: radii.lg,
    overflow: 'hidden',
  };
  return (
    <View style={[{ flex: 1 }, isTablet && { backgroundColor: 'rgba(0,0,0,0.5)' }]}>
      <Column
        background={isTablet ? backgroundColor : undefined}
        style={isTablet ? [column, tabletStyle] : { flex: 1 }}
      >
        <WithinEdges isFramed={isTablet}>{children}</WithinEdges>
      </Column>
    </View>
  );
}
