import type { Coordinates } from '@/lib/places/coordinates';

/** The module would end another watch of the page in place of this one, such as the one that dispatch follows. */
export function followPosition(tell: (position: Coordinates) => void): () => void {
  const watchId = navigator.geolocation.watchPosition(({ coords }) =>
    tell({ lat: coords.latitude, lng: coords.longitude }),
  );
  return () => navigator.geolocation.clearWatch(watchId);
}
