import { Accuracy, type LocationObject, type LocationOptions } from 'expo-location';

import { isAppleBrowser } from '../device/appleBrowser';
import { requestLocation } from '../device/permissions';

import { followedPosition } from './watchPage';

/** How long Safari gets for a new position, and for an exact one. */
const LIMIT_MS = 3_000;
const EXACT_LIMIT_MS = 10_000;

/**
 * Asks for the position in a hidden frame. Expo's module would accept a position of any age, and a page that already watches
 * its position gets no new one until it moves. In Safari that is so in a frame, too: there the position that the page follows
 * holds instead.
 */
export function findPosition({ accuracy = Accuracy.Balanced }: LocationOptions): Promise<LocationObject> {
  const frame = document.createElement('iframe');
  frame.hidden = true;
  document.body.append(frame);
  const { geolocation } = frame.contentWindow!.navigator;
  const isExact = accuracy > Accuracy.Balanced;
  return new Promise<LocationObject>((resolve, reject) => {
    geolocation.getCurrentPosition(resolve, reject, { enableHighAccuracy: isExact });
    if (!isAppleBrowser()) return;
    const takeFollowed = () => {
      const followed = followedPosition();
      if (followed) resolve(followed);
    };
    setTimeout(takeFollowed, isExact ? EXACT_LIMIT_MS : LIMIT_MS);
  }).finally(() => frame.remove());
}

/** Expo's own question waits for a new position. */
export const askForPosition = async () => ({ granted: (await requestLocation()) === 'granted' });
