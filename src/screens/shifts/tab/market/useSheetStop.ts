import { useWindowDimensions } from 'react-native';

const MOST = 92;

/** How high a sheet opens. It is higher on small screens and with large text, to show more of its content. */
export function useSheetStop(percent: number, contentHeight: number): readonly [`${number}%`] {
  const { height, fontScale } = useWindowDimensions();
  const needed = Math.ceil((100 * contentHeight * fontScale) / height);
  return [`${Math.min(Math.max(percent, needed), MOST)}%`];
}
