import { useWindowDimensions } from 'react-native';

/** The window's height, Android's bars included, below which the keys don't fit under the value. */
const LOW = 740;

/** Whether a pad's keys stand beside its value: on a phone or a small tablet that is held on its side. */
export function useAreKeysBeside(): boolean {
  const { width, height, fontScale } = useWindowDimensions();
  return width > height && height / fontScale < LOW;
}
