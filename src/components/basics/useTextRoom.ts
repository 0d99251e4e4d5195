import { useWindowDimensions } from 'react-native';

/** For a text in a row that wraps: large text sends what stands beside it to the next line, and isn't squeezed. */
export function useTextRoom(width: number) {
  const { fontScale } = useWindowDimensions();
  return { flexGrow: 1, flexShrink: 1, flexBasis: width * Math.max(1, fontScale) };
}

/** Whether a whole week or four figures don't fit side by side: on a phone with large text. */
export function useIsTight(): boolean {
  const { width, fontScale } = useWindowDimensions();
  return width / fontScale < 300;
}

/** Whether text is so large that far fewer words fit a line. */
export const useIsTextLarge = () => isLarge(useWindowDimensions().fontScale);

export const isLarge = (growth: number) => growth > 1.3;
