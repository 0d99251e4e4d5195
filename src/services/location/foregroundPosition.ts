import { Accuracy, getForegroundPermissionsAsync, type LocationPermissionResponse } from 'expo-location';

import type { Coordinates } from '@/lib/places/coordinates';

import { askForPosition, findPosition } from './findPosition';

/**
 * Asks for the location permission, but only if there is none. Otherwise Android would ask users who allow an approximate
 * position for the exact one.
 */
export async function allowPosition(): Promise<LocationPermissionResponse> {
  const known = await getForegroundPermissionsAsync();
  return known.granted ? known : askForPosition();
}

/** Where the user is. Null if the app may not know it yet, or can't find it. Never asks the user. */
export async function getPositionIfAllowed(): Promise<Coordinates | null> {
  try {
    const { granted } = await getForegroundPermissionsAsync();
    if (!granted) return null;
    const { coords } = await findPosition({
      accuracy: Accuracy.Balanced,
      mayShowUserSettingsDialog: false,
    });
    return { lat: coords.latitude, lng: coords.longitude };
  } catch {
    return null;
  }
}
