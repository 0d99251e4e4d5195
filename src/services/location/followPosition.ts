import { Accuracy, watchPositionAsync } from 'expo-location';

import type { Coordinates } from '@/lib/places/coordinates';

import { allowPosition } from './foregroundPosition';

/**
 * Reports the user's rough position while they look at the app, until the returned function is called. Without permission it
 * reports nothing.
 */
export function followPosition(tell: (position: Coordinates) => void): () => void {
  let isOver = false;
  let watch: { remove(): void } | undefined;
  void (async () => {
    if (!(await allowPosition()).granted || isOver) return;
    const begun = await watchPositionAsync(
      {
        accuracy: Accuracy.Balanced,
        distanceInterval: 15,
        timeInterval: 30_000,
        // Doesn't ask the user to switch the location on: the screen starts this by itself, without a tap.
        mayShowUserSettingsDialog: false,
      },
      ({ coords }) => !isOver && tell({ lat: coords.latitude, lng: coords.longitude }),
    );
    if (isOver) begun.remove();
    else watch = begun;
  })().catch(() => {});
  return () => {
    isOver = true;
    watch?.remove();
  };
}
