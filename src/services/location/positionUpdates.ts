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

import { ask } from '../ask';
import type { PositionFix } from './fixHandler';
import { LOCATION_TASK } from './taskNames';
import { EARLY_MS, RATES, type TrackingMode } from './trackingModes';

/** Whether the user allows it at all times. Never asks. */
export async function mayTrack(): Promise<boolean> {
  return (await getForegroundPermissionsAsync()).granted && (await getBackgroundPermissionsAsync()).granted;
}

/** Asks for what isn't allowed yet. Whoever has just told what the position is for, says so. */
export async function askToTrack({ isExplained = false } = {}): Promise<boolean> {
  if (!(await requestForegroundPermissionsAsync()).granted) return false;
  const { granted, canAskAgain } = await getBackgroundPermissionsAsync();
  if (granted) return true;
  if (canAskAgain && !isExplained && !(await explainBackground())) return false;
  return (await requestBackgroundPermissionsAsync()).granted;
}

/** Shops for apps demand it right before the system's question. */
function explainBackground(): Promise<boolean> {
  return ask(
    'Your location at all times',
    'Sentrova collects your location also when the app is closed or not in use: while you work on a shift, so that ' +
      'dispatch can see your unit, and when you ask to be reminded of the check-in, to notice that you arrive.\n\n' +
      'Please choose "Allow all the time" next.',
    { yes: 'Continue', no: 'Not now' },
  );
}

/** Has the phone deliver positions to the background task, also when the app is gone. Replaces running updates. */
export async function startUpdates(mode: TrackingMode): Promise<void> {
  const { fixEveryMs, uploadEveryMs } = RATES[mode];
  const isHot = mode === 'hot';
  await startLocationUpdatesAsync(LOCATION_TASK, {
    accuracy: isHot ? Accuracy.High : Accuracy.Balanced,
    timeInterval: fixEveryMs,
    // A crew that stands would fall silent: in the background no timer of the app's makes up for it.
    distanceInterval: 0,
    activityType: isHot ? ActivityType.AutomotiveNavigation : ActivityType.OtherNavigation,
    pausesUpdatesAutomatically: !isHot,
    // In the background each delivery wakes the app, which sends only the newest position.
    deferredUpdatesInterval: uploadEveryMs - EARLY_MS,
    deferredUpdatesDistance: 0,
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

/** Nobody has tapped anything, so nobody is asked to switch the phone's location on. */
export function readPosition(): Promise<PositionFix> {
  return getCurrentPositionAsync({ accuracy: Accuracy.Balanced, mayShowUserSettingsDialog: false });
}
