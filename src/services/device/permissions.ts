import { Linking } from 'react-native';

import type { Permissions, PermissionState } from '../../lib/permissions';
import { watchAppReturn } from '../appReturn';

interface Answer {
  status: string;
}

function stateOf({ status }: Answer): PermissionState {
  return status === 'granted' || status === 'denied' ? status : 'undetermined';
}

/* eslint-disable @typescript-eslint/no-require-imports -- loaded when first asked: the first screen shows without them */
const notifications = () => require('expo-notifications') as typeof import('expo-notifications');
const location = () => require('expo-location') as typeof import('expo-location');
const pictures = () => require('expo-image-picker') as typeof import('expo-image-picker');
const audio = () => require('expo-audio') as typeof import('expo-audio');
/* eslint-enable @typescript-eslint/no-require-imports */

export async function readPermissions(): Promise<Permissions> {
  const [notifying, locating, locatingInBackground, camera, microphone, photoLibrary] = await Promise.all([
    notifications().getPermissionsAsync(),
    location().getForegroundPermissionsAsync(),
    location().getBackgroundPermissionsAsync(),
    pictures().getCameraPermissionsAsync(),
    audio().getRecordingPermissionsAsync(),
    pictures().getMediaLibraryPermissionsAsync(),
  ]);
  return {
    notifications: stateOf(notifying),
    location: stateOf(locating),
    locationBackground: stateOf(locatingInBackground),
    camera: stateOf(camera),
    microphone: stateOf(microphone),
    photoLibrary: stateOf(photoLibrary),
  };
}

export async function requestNotifications(): Promise<PermissionState> {
  return stateOf(await notifications().requestPermissionsAsync());
}

/** Location while the app is in use. */
export async function requestLocation(): Promise<PermissionState> {
  return stateOf(await location().requestForegroundPermissionsAsync());
}

/** Where the user takes back an earlier refusal. */
export function openAppSettings(): void {
  void Linking.openSettings();
}

/** Calls whenever the user may have come from the system's settings. */
export const watchReturnFromSettings = watchAppReturn;
