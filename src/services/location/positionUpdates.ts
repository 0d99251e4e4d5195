import {
  Accuracy,
  ActivityType,
  getBackgroundPermissionsAsync,
  getCurrentPositionAsync,
  getForegroundPermissionsAsync,
  hasStartedLocationUpdatesAsync,
  requestBackgroundPermissionsAsync,
  requestForegroundPermissionsAsync,
  startLocationUpdatesAsync,
  stopLocationUpdatesAsync,
} from 'expo-location';

import type { PositionFix } from './fixHandler';
import { LOCATION_TASK } from './taskNames';
import { RATES, type TrackingMode } from './trackingModes';

/** Whether the user allows it at all times. Never asks. */
export async function mayTrack(): Promise<boolean> {
  return (await getForegroundPermissionsAsync()).granted && (await getBackgroundPermissionsAsync()).granted;
}

/** Asks for what isn't allowed yet. */
export async function askToTrack(): Promise<boolean> {
  return (
    (await requestForegroundPermissionsAsync()).granted && (await requestBackgroundPermissionsAsync()).granted
  );
}

/** Has the phone deliver positions to the background task, also when the app is gone. Replaces running updates. */
export async function startUpdates(mode: TrackingMode): Promise<void> {
  const { fixEveryMs, fixEveryMetres } = RATES[mode];
  const isHot = mode === 'hot';
  await startLocationUpdatesAsync(LOCATION_TASK, {
    accuracy: isHot ? Accuracy.High : Accuracy.Balanced,
    timeInterval: fixEveryMs,
    distanceInterval: fixEveryMetres,
    activityType: isHot ? ActivityType.AutomotiveNavigation : ActivityType.OtherNavigation,
    pausesUpdatesAutomatically: !isHot,
    deferredUpdatesInterval: isHot ? 0 : fixEveryMs,
    deferredUpdatesDistance: isHot ? 0 : fixEveryMetres,
    showsBackgroundLocationIndicator: true,
    foregroundService: {
      notificationTitle: 'Sentrova',
      notificationBody: 'Tracking your location for the active shift.',
      notificationColor: '#3ECF8E',
    },
  });
}

export function areUpdatesRunning(): Promise<boolean> {
  return hasStartedLocationUpdatesAsync(LOCATION_TASK);
}

export async function stopUpdates(): Promise<void> {
  if (await areUpdatesRunning()) await stopLocationUpdatesAsync(LOCATION_TASK);
}

export function readPosition(): Promise<PositionFix> {
  return getCurrentPositionAsync({ accuracy: Accuracy.Balanced });
}
