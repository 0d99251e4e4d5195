import { useCameraPermissions } from 'expo-camera';
import { useEffect } from 'react';

import { openAppSettings, watchReturnFromSettings } from '@/services/device/permissions';

export interface CameraAccess {
  /** Null until the device has told. */
  isGranted: boolean | null;
  /** Asks, or leads to the settings where the system asks no more. */
  ask: () => void;
}

export function useCameraAccess(): CameraAccess {
  const [permission, request, read] = useCameraPermissions();
  useEffect(() => watchReturnFromSettings(() => void read()), [read]);
  async function ask() {
    if (permission?.canAskAgain === false) return openAppSettings();
    const { granted, canAskAgain } = await request();
    // A browser that was once refused the camera doesn't ask again, and doesn't say so either.
    if (!granted && canAskAgain && permission?.status === 'denied') openAppSettings();
  }
  return { isGranted: permission && permission.granted, ask: () => void ask() };
}
