import { useWindowDimensions } from 'react-native';

/** How many lines a text gets that has so many at the usual size: too little of a name would be left of large text. */
export function useLines(usual: number): number {
  return useWindowDimensions().fontScale > 1.3 ? 2 * usual : usual;
}

export const useOneLine = () => useLines(1);
