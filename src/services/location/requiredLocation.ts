import {
  Accuracy,
  getCurrentPositionAsync,
  getForegroundPermissionsAsync,
  requestForegroundPermissionsAsync,
} from 'expo-location';

import { withTimeLimit } from '@/lib/time/timeLimit';

import { showAlert } from '../alert';
import { askFirst } from '../ask';
import { openAppSettings } from '../device/permissions';

/** Where the phone was when its user acted. */
export interface LocationFix {
  latitude: number;
  longitude: number;
  /** In metres. */
  accuracy?: number;
}

const TIME_LIMIT_MS = 15_000;

/**
 * The position that goes on record with an action, named as in "check in". Null when there is none: the user has then
 * been told why, and the action ends.
 */
export async function getRequiredLocation(action: string): Promise<LocationFix | null> {
  try {
    if (!(await mayLocate())) {
      askFirst(
        'Location Required',
        `Location access is required to ${action}. Please enable location services in your device settings.`,
        { yes: 'Open Settings', then: openAppSettings },
      );
      return null;
    }
    const position = getCurrentPositionAsync({ accuracy: Accuracy.Balanced });
    const { coords } = await withTimeLimit(position, TIME_LIMIT_MS, 'Location');
    const { latitude, longitude, accuracy } = coords;
    return { latitude, longitude, ...(accuracy !== null && { accuracy }) };
  } catch {
    showAlert(
      'Location Unavailable',
      `Could not determine your location. Please ensure location services are enabled and try to ${action} again.`,
    );
    return null;
  }
}

async function mayLocate(): Promise<boolean> {
  const { granted } = await getForegroundPermissionsAsync();
  return granted || (await requestForegroundPermissionsAsync()).granted;
}
