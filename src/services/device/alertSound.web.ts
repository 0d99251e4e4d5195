import { Asset } from 'expo-asset';

const sound = new Audio();

/**
 * Lets the alert sound by itself later on. Safari allows that only to a sound that was loaded in a tap, so this happens at
 * the first one.
 */
export function allowAlertSound(): () => void {
  const load = () => sound.load();
  window.addEventListener('click', load, { once: true, capture: true });
  return () => window.removeEventListener('click', load, { capture: true });
}

/** Fails if nobody has tapped on the page yet: browsers allow it no sound until then. */
export async function playDispatchAlert(): Promise<void> {
  sound.src = Asset.fromModule(require('../../../assets/dispatch_alert.wav')).uri;
  sound.volume = 0.8;
  await sound.play();
}
