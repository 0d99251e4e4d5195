import { Accuracy, type LocationObject, type LocationOptions } from 'expo-location';

/**
 * Asks for the position in a hidden frame. Expo's module would accept a position of any age, and a page that already watches
 * its position gets no new one until it moves.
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
