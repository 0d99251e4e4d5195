import { useWindowDimensions } from 'react-native';

/** How much wider a place for words must be, as long as a phone has room for it. */
export function useTextScale(most = 1.6): number {
  const { fontScale } = useWindowDimensions();
  return Math.min(Math.max(1, fontScale), most);
}
