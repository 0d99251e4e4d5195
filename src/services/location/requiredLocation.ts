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
import { whoAsks } from '../supabaseData';

/** Where the phone was when its user acted. */
export interface LocationFix {
  latitude: number;
  longitude: number;
  /** In metres. */
  accuracy?: number;
}

const TIME_LIMIT_MS = 15_000;

const locating = new Set<string>();
/** What the phone is still looking for its position for. Whoever signs out now doesn't do it. */
export const actionsUnderWay = () => [...locating];

/**
 * The position that goes on record with an action, named as in "check in". Null when there is none: the user has then
 * been told why, and the action ends.
 */
export async function getRequiredLocation(action: string): Promise<LocationFix | null> {
  const asker = whoAsks();
  locating.add(action);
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
    // The next person hasn't asked for it.
    if (whoAsks() !== asker) return null;
    showAlert(
      'Location Unavailable',
      `Could not determine your location. Please ensure location services are enabled and try to ${action} again.`,
    );
    return null;
  } finally {
    locating.delete(action);
  }
}

async function mayLocate(): Promise<boolean> {
  const { granted } = await getForegroundPermissionsAsync();
  return granted || (await requestForegroundPermissionsAsync()).granted;
}
