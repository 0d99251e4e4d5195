import { BackHandler } from 'react-native';

/**
 * Has the phone's own back gesture or button call `goBack`, instead of leaving the screen, until the returned function is
 * called.
 */
export function takeSystemBack(goBack: () => void): () => void {
  const listener = BackHandler.addEventListener('hardwareBackPress', () => {
    goBack();
    return true;
  });
  return () => listener.remove();
}
