import { metresBetween } from '@/lib/places/metresBetween';

import type { Region } from './arrivalRegion';
import { watchPage } from './watchPage';

let stopWatching: (() => void) | null = null;

/** Watches the region only while the page is open. */
export async function watchRegion(region: Region): Promise<void> {
  await leaveRegion();
  let wasInside = false;
  stopWatching = watchPage(async ({ coords }) => {
    const isInside = metresBetween(coords, region) <= region.radius;
    const hasArrived = isInside && !wasInside;
    wasInside = isInside;
    if (hasArrived) await (await import('./arrivalFence')).remindOnArrival(region.identifier);
  });
}

export async function leaveRegion(): Promise<void> {
  stopWatching?.();
  stopWatching = null;
}
