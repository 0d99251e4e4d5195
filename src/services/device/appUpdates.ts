import { reloadAppAsync } from 'expo';
import * as Updates from 'expo-updates';

/** Which version of the app's code runs. */
export interface RunningUpdate {
  /** The code is the one that was installed, and not one that was downloaded since. */
  isEmbedded: boolean;
  id: string | null;
  channel: string | null;
  runtimeVersion: string | null;
  createdAt: Date | null;
}

export const runningUpdate: RunningUpdate = {
  isEmbedded: Updates.isEmbeddedLaunch || !Updates.isEnabled,
  id: Updates.updateId || null,
  channel: Updates.channel || null,
  runtimeVersion: Updates.runtimeVersion || null,
  createdAt: Updates.createdAt ?? null,
};

/** Whether the app gets newer code by itself. Otherwise a new version is installed as the app was. */
export const canUpdateItself = Updates.isEnabled && !__DEV__;

export async function isUpdateAvailable(): Promise<boolean> {
  return canUpdateItself && (await Updates.checkForUpdateAsync()).isAvailable;
}

/** It takes effect when the app is started or reloaded. */
export async function downloadUpdate(): Promise<void> {
  await Updates.fetchUpdateAsync();
}

/** Starts the app's code anew, in the newest version on the phone. */
export async function reloadApp(): Promise<void> {
  await (__DEV__ ? reloadAppAsync() : Updates.reloadAsync());
}
