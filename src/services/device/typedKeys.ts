import type { View } from 'react-native';

/**
 * In a browser, reports what is typed while the view shows, without a text field. A phone's keyboard never opens without a
 * field.
 */
export function watchTypedKeys(_view: View | null, _onKey: (key: string) => void): () => void {
  return () => {};
}
