import { useBottomSheet, type BottomSheetBackdropProps } from '@gorhom/bottom-sheet';
import { StyleSheet, useWindowDimensions } from 'react-native';
import Animated, { interpolate, useAnimatedStyle } from 'react-native-reanimated';

import { TapBeside } from './sheetExits';

interface SheetBackdropProps extends BottomSheetBackdropProps {
  /** The opacity of the backdrop when it is darkest. */
  opacity?: number;
  /** The backdrop appears between these two resting heights of the sheet; -1 is closed. */
  appearsOnIndex?: number;
  disappearsOnIndex?: number;
}

/** Dims the screen under a draggable sheet, and closes the sheet when tapped. */
export function SheetBackdrop({
  animatedIndex,
  style,
  opacity = 0.5,
  appearsOnIndex = 0,
  disappearsOnIndex = -1,
}: SheetBackdropProps) {
  const { close } = useBottomSheet();
  const { width } = useWindowDimensions();
  const look = useAnimatedStyle(() => ({
    opacity: interpolate(animatedIndex.value, [disappearsOnIndex, appearsOnIndex], [0, opacity], 'clamp'),
    // While the backdrop can't be seen, it is moved out of the way, or it would catch the taps.
    transform: [{ translateX: animatedIndex.value <= disappearsOnIndex + 0.001 ? width : 0 }],
  }));
  return (
    <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: '#000000' }, style, look]}>
      <TapBeside onClose={() => close()} />
    </Animated.View>
  );
}
