import { readPermissions, requestLocation } from '../device/permissions';

import { getFixHandler, type PositionFix } from './fixHandler';
import { RATES, type TrackingMode } from './trackingModes';

let watchId: number | null = null;

export async function mayTrack(): Promise<boolean> {
  return (await readPermissions()).location === 'granted';
}

export async function askToTrack(): Promise<boolean> {
  return (await requestLocation()) === 'granted';
}

/** A page knows where it is only while it is open. */
export async function startUpdates(mode: TrackingMode): Promise<void> {
  await stopUpdates();
  let lastFixAt = -Infinity;
  watchId = navigator.geolocation.watchPosition(
    (fix) => {
      // A browser has no rate to set: it may tell every second.
      if (fix.timestamp - lastFixAt < RATES[mode].fixEveryMs) return;
      lastFixAt = fix.timestamp;
      void getFixHandler()?.(fix);
    },
    null,
    { enableHighAccuracy: mode === 'hot' },
  );
}

export async function areUpdatesRunning(): Promise<boolean> {
  return watchId !== null;
}

export async function stopUpdates(): Promise<void> {
  if (watchId !== null) navigator.geolocation.clearWatch(watchId);
  watchId = null;
}

export function readPosition(): Promise<PositionFix> {
  return new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject));
}
