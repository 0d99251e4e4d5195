import { reloadAppAsync } from 'expo';
import * as Updates from 'expo-updates';
import { AppState } from 'react-native';

import { holdPositions } from '../location/backgroundTasks';

import { inDatabaseTurn } from './databaseFile';
import { holdWrites } from './heldWrites';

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

/** An app that still runs after this long won't restart. */
const RESTARTS_WITHIN_MS = 10_000;

/**
 * Restarts the app with the newest code on the phone, and ends only if that fails. A restart must not break into anything
 * that is being stored or sent. A transaction would leave the chat's database locked until Android ends the app (expo 46813).
 */
export async function reloadApp(): Promise<void> {
  const sendPositions = await holdPositions();
  await inDatabaseTurn(async () => {
    const write = await holdWrites();
    try {
      // Somebody may have locked the phone since, and it goes on sending its positions.
      if (AppState.currentState === 'background') throw new Error('The app restarts only in front');
      await (__DEV__ ? reloadAppAsync() : Updates.reloadAsync());
      await new Promise((resolve) => setTimeout(resolve, RESTARTS_WITHIN_MS));
      throw new Error('The app has not restarted');
    } finally {
      write();
      sendPositions();
    }
  });
}
