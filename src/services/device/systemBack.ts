import { BackHandler } from 'react-native';

/** Takes the phone's own back, in place of leaving the screen, until the returned function is called. */
export function takeSystemBack(goBack: () => void): () => void {
  const listener = BackHandler.addEventListener('hardwareBackPress', () => {
    goBack();
    return true;
  });
  return () => listener.remove();
}
