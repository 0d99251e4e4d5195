import { AppState, Linking } from 'react-native';

import type { Permissions, PermissionState } from '@/lib/permissions';

import { watchAppReturn } from '../appReturn';

interface Answer {
  status: string;
  canAskAgain: boolean;
}

function stateOf({ status }: Answer): PermissionState {
  return status === 'granted' || status === 'denied' ? status : 'undetermined';
}

/** Android reports "denied" even before it has ever asked. As long as the app may ask, the answer is open. */
function notificationState(answer: Answer): PermissionState {
  const state = stateOf(answer);
  return state === 'denied' && answer.canAskAgain ? 'undetermined' : state;
}

/* eslint-disable @typescript-eslint/no-require-imports -- loaded when first asked: the first screen shows without them */
const notifications = () => require('expo-notifications') as typeof import('expo-notifications');
const location = () => require('expo-location') as typeof import('expo-location');
const pictures = () => require('expo-image-picker') as typeof import('expo-image-picker');
const audio = () => require('expo-audio') as typeof import('expo-audio');
/* eslint-enable @typescript-eslint/no-require-imports */

export async function readPermissions(): Promise<Permissions> {
  const [notifying, locating, locatingInBackground, camera, microphone, photoLibrary] = await Promise.all([
    read(() => notifications().getPermissionsAsync(), notificationState),
    read(() => location().getForegroundPermissionsAsync()),
    read(() => location().getBackgroundPermissionsAsync()),
    read(() => pictures().getCameraPermissionsAsync()),
    read(() => audio().getRecordingPermissionsAsync()),
    read(() => pictures().getMediaLibraryPermissionsAsync()),
  ]);
  return {
    notifications: notifying,
    location: locating,
    locationBackground: locatingInBackground,
    camera,
    microphone,
    photoLibrary,
  };
}

/** Reads a permission. Expo Go fails for some of them, which must not hide the others. */
async function read(ask: () => Promise<Answer>, toState = stateOf): Promise<PermissionState> {
  try {
    return toState(await ask());
  } catch {
    return 'undetermined';
  }
}

export async function requestNotifications(): Promise<PermissionState> {
  return notificationState(await notifications().requestPermissionsAsync());
}

/** Asks for the location while the app is in use. */
export async function requestLocation(): Promise<PermissionState> {
  return stateOf(await location().requestForegroundPermissionsAsync());
}

/** Opens the phone's settings, where the user can take back an earlier refusal. */
export function openAppSettings(): void {
  void Linking.openSettings();
}

/**
 * Calls `onReturn` whenever the user may have changed a setting of the phone. Android's quick settings don't leave the app,
 * but only take its focus.
 */
export function watchReturnFromSettings(onReturn: () => void): () => void {
  const stopWatching = watchAppReturn(onReturn);
  const focus = AppState.addEventListener('focus', onReturn);
  return () => {
    stopWatching();
    focus.remove();
  };
}
