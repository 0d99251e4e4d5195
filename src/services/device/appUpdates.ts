import { reloadAppAsync } from 'expo';
import * as Updates from 'expo-updates';

/** Which version of the app's code runs. */
export interface RunningUpdate {
  /** Whether this is the code that was installed, and not a later download. */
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

/** Whether the app downloads newer code by itself. If not, a new version has to be installed. */
export const canUpdateItself = Updates.isEnabled && !__DEV__;

export async function isUpdateAvailable(): Promise<boolean> {
  return canUpdateItself && (await Updates.checkForUpdateAsync()).isAvailable;
}

/** The downloaded code runs when the app is next started or reloaded. */
export async function downloadUpdate(): Promise<void> {
  await Updates.fetchUpdateAsync();
}

/** Restarts the app with the newest code on the phone. */
export async function reloadApp(): Promise<void> {
  await (__DEV__ ? reloadAppAsync() : Updates.reloadAsync());
}
