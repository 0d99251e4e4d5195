import {
  Accuracy,
  ActivityType,
  enableNetworkProviderAsync,
  getBackgroundPermissionsAsync,
  getCurrentPositionAsync,
  getForegroundPermissionsAsync,
  hasServicesEnabledAsync,
  hasStartedLocationUpdatesAsync,
  requestBackgroundPermissionsAsync,
  requestForegroundPermissionsAsync,
  startLocationUpdatesAsync,
  stopLocationUpdatesAsync,
  type LocationTaskOptions,
} from 'expo-location';

import { ask } from '../ask';
import { isExact } from './exactPosition';
import type { PositionFix } from './fixHandler';
import type { Hindrance } from './hindrance';
import { LOCATION_TASK } from './taskNames';
import { EARLY_MS, RATES, type TrackingMode } from './trackingModes';

/** What keeps the app from getting the phone's exact position at all times. Never asks the user, and never throws. */
export async function findHindrance(): Promise<Hindrance | null> {
  try {
    const permission = await getForegroundPermissionsAsync();
    if (permission.granted && !isExact(permission)) return 'approximate';
    if (!permission.granted || !(await getBackgroundPermissionsAsync()).granted) return 'not always';
    return (await hasServicesEnabledAsync()) ? null : 'switched off';
  } catch {
    return 'not always';
  }
}

/**
 * Asks the user for everything that isn't allowed or switched on yet. Set `isExplained` if the screen has just said what the
 * position is for.
 */
export async function askToTrack({ isExplained = false } = {}): Promise<boolean> {
  if (!isExact(await requestForegroundPermissionsAsync())) return false;
  const { granted, canAskAgain } = await getBackgroundPermissionsAsync();
  if (!granted) {
    if (canAskAgain && !isExplained && !(await explainBackground())) return false;
    if (!(await requestBackgroundPermissionsAsync()).granted) return false;
  }
  if (await hasServicesEnabledAsync()) return true;
  // Shows the system's own switch, which fails if the user leaves the location off.
  return enableNetworkProviderAsync().then(hasServicesEnabledAsync, () => false);
}

/** App stores demand this explanation right before the system's question. */
function explainBackground(): Promise<boolean> {
  return ask(
    'Your location at all times',
    "Sentrova collects your location even when the app is closed or not in use: while you're on shift, so dispatch " +
      'can see your unit, and, if you set an arrival reminder, to detect your arrival.\n\n' +
      'Please choose "Allow all the time" next.',
    { yes: 'Continue', no: 'Not now' },
  );
}

/**
 * Has the phone deliver positions to the background task, also when the app is closed. Replaces updates that run already.
 * Returns whether the new ones would also outlast a restart of the phone.
 */
export async function startUpdates(mode: TrackingMode): Promise<boolean> {
  // Android would report success, but bring no positions, not even from the updates that run already.
  if (!(await hasServicesEnabledAsync())) throw new Error("The phone's location is switched off");
  const { fixEveryMs, uploadEveryMs } = RATES[mode];
  const isHot = mode === 'hot';
  const options: LocationTaskOptions = {
    accuracy: isHot ? Accuracy.High : Accuracy.Balanced,
    timeInterval: fixEveryMs,
    // With a minimum distance, a crew that stands still would report nothing: in the background the app's timers can't make
    // up for that.
    distanceInterval: 0,
    activityType: isHot ? ActivityType.AutomotiveNavigation : ActivityType.OtherNavigation,
    pausesUpdatesAutomatically: !isHot,
    // In the background each delivery wakes the app, which sends only the newest position.
    deferredUpdatesInterval: uploadEveryMs - EARLY_MS,
    deferredUpdatesDistance: 0,
    showsBackgroundLocationIndicator: true,
  };
  try {
    await startLocationUpdatesAsync(LOCATION_TASK, { ...options, foregroundService: SERVICE });
    return true;
  } catch (error) {
    // Android doesn't let an app in the background start a service. If updates run already, their service goes on, and only
    // their rate changes.
    if (!(await areUpdatesRunning())) throw error;
    await startLocationUpdatesAsync(LOCATION_TASK, options);
    return false;
  }
}

const SERVICE: LocationTaskOptions['foregroundService'] = {
  notificationTitle: 'Sentrova',
  notificationBody: 'Tracking your location for the active shift.',
  notificationColor: '#3ECF8E',
};

export function areUpdatesRunning(): Promise<boolean> {
  return hasStartedLocationUpdatesAsync(LOCATION_TASK);
}

export async function stopUpdates(): Promise<void> {
  if (await areUpdatesRunning()) await stopLocationUpdatesAsync(LOCATION_TASK);
}

/** Reads the phone's position. It doesn't ask to switch the location on, since the user hasn't tapped anything. */
export function readPosition(): Promise<PositionFix> {
  return getCurrentPositionAsync({ accuracy: Accuracy.Balanced, mayShowUserSettingsDialog: false });
}
