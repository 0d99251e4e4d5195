import { useWindowDimensions } from 'react-native';

/** How many lines a text gets that has one at the usual size: too little of a name would be left of large text. */
export function useOneLine(): 1 | 2 {
  return useWindowDimensions().fontScale > 1.3 ? 2 : 1;
}
