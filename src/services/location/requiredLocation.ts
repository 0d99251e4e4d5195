import { Accuracy } from 'expo-location';

import { withTimeLimit } from '@/lib/time/timeLimit';

import { showAlert } from '../alert';
import { askFirst } from '../ask';
import { openAppSettings } from '../device/permissions';
import { whoAsks } from '../supabaseData';

import { findPosition } from './findPosition';
import { allowPosition } from './foregroundPosition';

/** Where the phone was when its user acted. */
export interface LocationFix {
  latitude: number;
  longitude: number;
  /** In meters. */
  accuracy?: number;
}

const TIME_LIMIT_MS = 15_000;

const searches = new Set<{ action: string; asker: object | null }>();

/**
 * The signed-in user's actions, such as "check in", that still wait for the phone's position. A sign-out now would cancel
 * them.
 */
export const actionsUnderWay = () =>
  [...searches].filter(({ asker }) => asker === whoAsks()).map(({ action }) => action);

/**
 * The position to record with an action, such as "check in". Null when there is none: the user has then been told why, and
 * the action ends. If they have signed out meanwhile, it never resolves, since the action isn't the next user's.
 */
export async function getRequiredLocation(action: string): Promise<LocationFix | null> {
  const search = { action, asker: whoAsks() };
  searches.add(search);
  const found = await locate();
  searches.delete(search);
  if (whoAsks() !== search.asker) return new Promise(() => {});
  if (found === 'refused') {
    askFirst(
      'Location Required',
      `Location access is required to ${action}. Please enable location services in your device settings.`,
      { yes: 'Open Settings', then: openAppSettings },
    );
    return null;
  }
  if (found === 'nowhere') {
    showAlert(
      'Location Unavailable',
      `Could not determine your location. Please ensure location services are enabled and try to ${action} again.`,
    );
    return null;
  }
  return found;
}

async function locate(): Promise<LocationFix | 'refused' | 'nowhere'> {
  try {
    if (!(await allowPosition()).granted) return 'refused';
    const position = findPosition({ accuracy: Accuracy.Balanced });
    const { coords } = await withTimeLimit(position, TIME_LIMIT_MS, 'Location');
    const { latitude, longitude, accuracy } = coords;
    return { latitude, longitude, ...(accuracy !== null && { accuracy }) };
  } catch {
    return 'nowhere';
  }
}
