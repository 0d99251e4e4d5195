import { readPermissions, requestLocation } from '../device/permissions';

import { getFixHandler, type PositionFix } from './fixHandler';
import type { Hindrance } from './hindrance';
import { RATES, type TrackingMode } from './trackingModes';
import { watchPage } from './watchPage';

let stopWatching: (() => void) | null = null;

/** A page that watches its position has the permission, even if the browser doesn't report it. */
const isWatching = () => stopWatching !== null;

export async function findHindrance(): Promise<Hindrance | null> {
  return isWatching() || (await readPermissions()).location === 'granted' ? null : 'not always';
}

export async function askToTrack(): Promise<boolean> {
  return isWatching() || (await requestLocation()) === 'granted';
}

/** A page gets the position only while it is open. */
export async function startUpdates(mode: TrackingMode): Promise<boolean> {
  await stopUpdates();
  let lastFixAt = -Infinity;
  stopWatching = watchPage(
    (fix) => {
      // A browser's rate can't be set: it may report a position every second.
      if (fix.timestamp - lastFixAt < RATES[mode].fixEveryMs) return;
      lastFixAt = fix.timestamp;
      void getFixHandler()?.(fix);
    },
    { enableHighAccuracy: mode === 'hot' },
  );
  return true;
}

export async function areUpdatesRunning(): Promise<boolean> {
  return isWatching();
}

export async function stopUpdates(): Promise<void> {
  stopWatching?.();
  stopWatching = null;
}

export function readPosition(): Promise<PositionFix> {
  return new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject));
}
