import type { View } from 'react-native';

/** Tells what is typed while the view shows, without a field for it. A phone's own keyboard never opens without one. */
export function watchTypedKeys(_view: View | null, _onKey: (key: string) => void): () => void {
  return () => {};
}
