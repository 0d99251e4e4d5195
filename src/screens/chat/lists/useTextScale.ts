import { useWindowDimensions } from 'react-native';

/** How much wider a place for large text must be, up to what a phone has room for. */
export function useTextScale(most = 1.6): number {
  const { fontScale } = useWindowDimensions();
  return Math.min(Math.max(1, fontScale), most);
}
