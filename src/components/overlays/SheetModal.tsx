import type { ReactNode } from 'react';
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { radii } from '../../theme/tokens';
import { Column } from '../basics/Box';
import type { ColorValue } from '../basics/useColor';
import { useResponsive } from '../screen/useResponsive';
import { Layer, WithinEdges } from './Layer';
import { useSheetColumnStyle } from './sheetColumn';

interface SheetModalProps {
  visible: boolean;
  /** On the system's back. */
  onRequestClose: () => void;
  /** How much of the window's height the sheet takes on a tablet. */
  tabletHeightFraction?: number;
  /** Of the sheet on a tablet. On a phone the content paints its own ground, also under the status bar. */
  backgroundColor?: ColorValue;
  children: ReactNode;
}

/** Fills a phone's screen; on a tablet it stands at the bottom of a dimmed one. */
export function SheetModal({ visible, onRequestClose, children, ...tabletLooks }: SheetModalProps) {
  const { isTablet } = useResponsive();
  return (
    <Layer visible={visible} transparent={isTablet} animationType="slide" onRequestClose={onRequestClose}>
      {isTablet ? <TabletSheet {...tabletLooks}>{children}</TabletSheet> : children}
    </Layer>
  );
}

function TabletSheet({
  tabletHeightFraction = 0.88,
  backgroundColor = 'surface',
  children,
}: Pick<SheetModalProps, 'tabletHeightFraction' | 'backgroundColor' | 'children'>) {
  const insets = useSafeAreaInsets();
  const { height } = useResponsive();
  const column = useSheetColumnStyle();
  return (
    <View style={{ flex: 1, justifyContent: 'flex-end', backgroundColor: 'rgba(0,0,0,0.5)' }}>
      <Column
        background={backgroundColor}
        style={[
          column,
          {
            height: Math.round(height * tabletHeightFraction),
            paddingBottom: insets.bottom,
            borderTopLeftRadius: radii.lg,
            borderTopRightRadius: radii.lg,
            overflow: 'hidden',
          },
        ]}
      >
        <WithinEdges>{children}</WithinEdges>
      </Column>
    </View>
  );
}
