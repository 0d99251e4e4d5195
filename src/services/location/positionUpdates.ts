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

/** What keeps the phone from telling where it is, exactly and at all times. Never asks, and never fails. */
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

/** Asks for what isn't allowed or switched on yet. Whoever has just told what the position is for, says so. */
export async function askToTrack({ isExplained = false } = {}): Promise<boolean> {
  if (!isExact(await requestForegroundPermissionsAsync())) return false;
  const { granted, canAskAgain } = await getBackgroundPermissionsAsync();
  if (!granted) {
    if (canAskAgain && !isExplained && !(await explainBackground())) return false;
    if (!(await requestBackgroundPermissionsAsync()).granted) return false;
  }
  if (await hasServicesEnabledAsync()) return true;
  // The system's own switch. It fails when the user leaves it off.
  return enableNetworkProviderAsync().then(hasServicesEnabledAsync, () => false);
}

/** Shops for apps demand it right before the system's question. */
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
 * Has the phone deliver positions to the background task, also when the app is gone. Replaces running updates. Tells whether
 * they would also outlast a restart of the phone.
 */
export async function startUpdates(mode: TrackingMode): Promise<boolean> {
  // Android would take it for a success, and nothing would ever come of it, nor of the updates that run.
  if (!(await hasServicesEnabledAsync())) throw new Error("The phone's location is switched off");
  const { fixEveryMs, uploadEveryMs } = RATES[mode];
  const isHot = mode === 'hot';
  const options: LocationTaskOptions = {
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
  };
  try {
    await startLocationUpdatesAsync(LOCATION_TASK, { ...options, foregroundService: SERVICE });
    return true;
  } catch (error) {
    // From the background Android starts no service. The one of running updates goes on, and only their rate changes.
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

/** Nobody has tapped anything, so nobody is asked to switch the phone's location on. */
export function readPosition(): Promise<PositionFix> {
  return getCurrentPositionAsync({ accuracy: Accuracy.Balanced, mayShowUserSettingsDialog: false });
}
