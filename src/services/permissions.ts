import { AppState, Linking } from 'react-native';

import type { Permissions, PermissionState } from '../lib/permissions';

interface Answer {
  status: string;
}

function stateOf({ status }: Answer): PermissionState {
  return status === 'granted' || status === 'denied' ? status : 'undetermined';
}

// The modules are loaded when they are first asked, so that the first screen needn't wait for them.
const notifications = () => import('expo-notifications');
const location = () => import('expo-location');

export async function readPermissions(): Promise<Permissions> {
  const [notifying, locating, locatingInBackground] = await Promise.all([
    notifications().then((module) => module.getPermissionsAsync()),
    location().then((module) => module.getForegroundPermissionsAsync()),
    location().then((module) => module.getBackgroundPermissionsAsync()),
  ]);
  return {
    notifications: stateOf(notifying),
    location: stateOf(locating),
    locationBackground: stateOf(locatingInBackground),
    camera: 'undetermined',
    microphone: 'undetermined',
    photoLibrary: 'undetermined',
  };
}

export async function requestNotifications(): Promise<PermissionState> {
  return stateOf(await (await notifications()).requestPermissionsAsync());
}

/** Location while the app is in use. */
export async function requestLocation(): Promise<PermissionState> {
  return stateOf(await (await location()).requestForegroundPermissionsAsync());
}

/** Where the user takes back an earlier refusal. */
export function openAppSettings(): void {
  void Linking.openSettings();
}

/** Calls whenever the user may have come from the system's settings. */
export function watchReturnFromSettings(onReturn: () => void): () => void {
  const subscription = AppState.addEventListener('change', (state) => state === 'active' && onReturn());
  return () => subscription.remove();
}
