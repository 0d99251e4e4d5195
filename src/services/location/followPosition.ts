import { Accuracy, watchPositionAsync } from 'expo-location';

import type { Coordinates } from '@/lib/places/coordinates';

import { allowPosition } from './foregroundPosition';

/** Tells where the user is while they look at the app, roughly. Says nothing where it may not know. Returns how to end it. */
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
        // It begins with the screen, and not on a tap.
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
