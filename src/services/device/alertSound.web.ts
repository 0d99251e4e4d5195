import { Asset } from 'expo-asset';

/** Fails in a page in which nobody has tapped yet: browsers keep it silent. */
export async function playDispatchAlert(): Promise<void> {
  const sound = new Audio(Asset.fromModule(require('../../../assets/dispatch_alert.wav')).uri);
  sound.volume = 0.8;
  await sound.play();
}
