import type { Coordinates } from '@/lib/places/coordinates';

/**
 * Uses the browser directly. Expo's module would end the wrong watch of the page, such as the one that reports to dispatch.
 */
export function followPosition(tell: (position: Coordinates) => void): () => void {
  const watchId = navigator.geolocation.watchPosition(({ coords }) =>
    tell({ lat: coords.latitude, lng: coords.longitude }),
  );
  return () => navigator.geolocation.clearWatch(watchId);
}
