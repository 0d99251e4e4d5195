import type { Permissions, PermissionState } from '@/lib/permissions';

import { showAlert } from '../alert';

const STATES = {
  granted: 'granted',
  denied: 'denied',
  prompt: 'undetermined',
  default: 'undetermined',
} as const;

export async function readPermissions(): Promise<Permissions> {
  const [location, camera, microphone] = await Promise.all([
    read('geolocation'),
    read('camera'),
    read('microphone'),
  ]);
  return {
    notifications: readNotifications(),
    location,
    // A page gets the location only while it is open.
    locationBackground: 'denied',
    camera,
    microphone,
    // Browsers let the user choose the pictures that a page gets.
    photoLibrary: 'granted',
  };
}

function readNotifications(): PermissionState {
  return 'Notification' in window ? STATES[Notification.permission] : 'denied';
}

async function read(name: string): Promise<PermissionState> {
  try {
    return STATES[(await navigator.permissions.query({ name: name as PermissionName })).state];
  } catch {
    // Not every browser reports all permissions.
    return 'undetermined';
  }
}

export async function requestNotifications(): Promise<PermissionState> {
  if ('Notification' in window) await Notification.requestPermission();
  return readNotifications();
}

export async function requestLocation(): Promise<PermissionState> {
  const known = await read('geolocation');
  if (known === 'granted') return known;
  const isRefused = await new Promise<boolean>((resolve) =>
    navigator.geolocation.getCurrentPosition(
      () => resolve(false),
      ({ code, PERMISSION_DENIED }) => resolve(code === PERMISSION_DENIED),
      { timeout: 1000 },
    ),
  );
  // Up to version 18, Safari reports "prompt" even when the user has allowed it.
  return isRefused ? read('geolocation') : 'granted';
}

/** Tells the user where to change a permission, since a page can't open the browser's settings. */
export function openAppSettings(): void {
  showAlert(
    'Change it in your browser',
    "Open this site's settings next to the address bar, and allow it there.",
  );
}

export function watchReturnFromSettings(onReturn: () => void): () => void {
  window.addEventListener('focus', onReturn);
  return () => window.removeEventListener('focus', onReturn);
}
