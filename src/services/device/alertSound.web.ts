import { Asset } from 'expo-asset';

/** Fails if nobody has tapped on the page yet: browsers allow it no sound until then. */
export async function playDispatchAlert(): Promise<void> {
  const sound = new Audio(Asset.fromModule(require('../../../assets/dispatch_alert.wav')).uri);
  sound.volume = 0.8;
  await sound.play();
}
