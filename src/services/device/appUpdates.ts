import { reloadAppAsync } from 'expo';
import * as Updates from 'expo-updates';
import { AppState } from 'react-native';

import { createQueue } from '@/lib/state/createQueue';

import { isAutoReloadBlocked } from '../autoReload';
import { holdPositions } from '../location/backgroundTasks';

import { inDatabaseTurn } from './databaseFile';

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

/**
 * Expo restarts the app only after a check or download that is running, which can take minutes. In this queue, a restart
 * waits for them before it holds anything up.
 */
const inTurn = createQueue();

export function isUpdateAvailable(): Promise<boolean> {
  return inTurn(async () => canUpdateItself && (await Updates.checkForUpdateAsync()).isAvailable);
}

/** The downloaded code runs when the app is next started or reloaded. */
export async function downloadUpdate(): Promise<void> {
  await inTurn(() => Updates.fetchUpdateAsync());
}

/**
 * Restarts the app with the newest code on the phone, and ends only if that fails. It also fails if something unsaved has
 * been opened since the call.
 */
export function reloadApp(): Promise<void> {
  const wasBlocked = isAutoReloadBlocked();
  return inTurn(() =>
    betweenWork(async () => {
      // Somebody may have locked the phone since, and it goes on sending its positions.
      if (AppState.currentState === 'background') throw new Error('The app restarts only in front');
      if (!wasBlocked && isAutoReloadBlocked()) throw new Error('Something unsaved has been opened');
      await restart();
    }),
  );
}

/**
 * A restart must not break into a position that is being sent, nor into a transaction: that would leave the chat's database
 * locked until Android ends the app (expo 46813).
 */
async function betweenWork(step: () => Promise<void>): Promise<void> {
  const sendPositions = await holdPositions();
  await inDatabaseTurn(step).finally(sendPositions);
}

/** An app that still runs after this long won't restart. */
const RESTARTS_WITHIN_MS = 10_000;

async function restart(): Promise<never> {
  await (__DEV__ ? reloadAppAsync() : Updates.reloadAsync());
  await new Promise((resolve) => setTimeout(resolve, RESTARTS_WITHIN_MS));
  throw new Error('The app has not restarted');
}
