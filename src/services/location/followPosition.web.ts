import type { Coordinates } from '@/lib/places/coordinates';

import { watchPage } from './watchPage';

/**
 * Uses the browser directly. Expo's module would end the wrong watch of the page, such as the one that reports to dispatch.
 */
export function followPosition(tell: (position: Coordinates) => void): () => void {
  return watchPage(({ coords }) => tell({ lat: coords.latitude, lng: coords.longitude }));
}
