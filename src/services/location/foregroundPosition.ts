import {
  Accuracy,
  getForegroundPermissionsAsync,
  requestForegroundPermissionsAsync,
  type LocationPermissionResponse,
} from 'expo-location';

import type { Coordinates } from '@/lib/places/coordinates';

import { findPosition } from './findPosition';

/** Asks nobody who allows their position. Android would ask them for a more exact one. */
export async function allowPosition(): Promise<LocationPermissionResponse> {
  const known = await getForegroundPermissionsAsync();
  return known.granted ? known : requestForegroundPermissionsAsync();
}

/** Where the user is, if the app may know it already. Never asks, and never fails. */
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
