import { Accuracy, type LocationObject, type LocationOptions } from 'expo-location';

/**
 * Asks in a frame of its own. The module would be content with a position of any age, and a page that is being followed
 * hears nothing new until it moves.
 */
export function findPosition({ accuracy = Accuracy.Balanced }: LocationOptions): Promise<LocationObject> {
  const frame = document.createElement('iframe');
  frame.hidden = true;
  document.body.append(frame);
  const { geolocation } = frame.contentWindow!.navigator;
  return new Promise<LocationObject>((resolve, reject) =>
    geolocation.getCurrentPosition(resolve, reject, { enableHighAccuracy: accuracy > Accuracy.Balanced }),
  ).finally(() => frame.remove());
}
