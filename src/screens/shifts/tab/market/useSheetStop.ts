import { useWindowDimensions } from 'react-native';

const MOST = 92;

/** How high a sheet rises: a part of the screen, and more on a small one or with large text, so that all of it shows. */
export function useSheetStop(percent: number, contentHeight: number): readonly [`${number}%`] {
  const { height, fontScale } = useWindowDimensions();
  const needed = Math.ceil((100 * contentHeight * fontScale) / height);
  return [`${Math.min(Math.max(percent, needed), MOST)}%`];
}
