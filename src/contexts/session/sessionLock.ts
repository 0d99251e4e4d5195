import AsyncStorage from '@react-native-async-storage/async-storage';
import { AppState, type AppStateStatus } from 'react-native';

import { readStoredUser } from '@/api/session/authUser';
import { createStore } from '@/lib/state/store';
import { runStore } from '@/services/device/runStore';

/** Minutes. */
export const LOCK_OPTIONS: readonly number[] = [1, 5, 15, 30];

const MINUTES_KEY = 'sentrova_auto_lock_minutes';
/** There is one exactly while somebody is signed in, so the next start knows that it has to lock. */
const ACTIVITY_KEY = 'sentrova_last_activity';

const MINUTE_MS = 60_000;
const CHECK_EVERY_MS = 10_000;
const SAVE_EVERY_MS = 30_000;

/** Decides when a signed-in app that is left alone is covered. Nothing under the cover is touched. */
export function createSessionLock() {
  const { current, change, subscribe } = createStore({ isLocked: false, autoLockMinutes: 5 });
  let restored = Promise.resolve();
  let lastActivity = Date.now();
  let lastSaved = 0;
  let leftAt: number | null = null;

  function restore(): void {
    restored = readStored()
      .then(({ minutes, wasSignedIn }) => {
        if (LOCK_OPTIONS.includes(minutes)) change({ autoLockMinutes: minutes });
        if (wasSignedIn) lock();
      })
      .catch(() => {});
  }

  const lock = () => change({ isLocked: true });

  function unlock(): void {
    change({ isLocked: false });
    lastActivity = Date.now();
    saveActivity();
  }

  function recordActivity(): void {
    lastActivity = Date.now();
    if (lastActivity - lastSaved > SAVE_EVERY_MS) saveActivity();
  }

  const saveLastActivity = () => void runStore.set(ACTIVITY_KEY, String(lastActivity)).catch(() => {});

  function saveActivity(): void {
    lastSaved = Date.now();
    saveLastActivity();
  }

  function lockIfSince(time: number): void {
    if (!current().isLocked && Date.now() - time >= current().autoLockMinutes * MINUTE_MS) lock();
  }

  function followApp(state: AppStateStatus): void {
    if (state !== 'active') {
      leftAt ??= Date.now();
      saveLastActivity();
      return;
    }
    if (leftAt !== null) lockIfSince(leftAt);
    leftAt = null;
    lastActivity = Date.now();
  }

  /** For as long as somebody is signed in. */
  function watch(): () => void {
    lastActivity = Date.now();
    saveActivity();
    const check = setInterval(() => lockIfSince(lastActivity), CHECK_EVERY_MS);
    const appState = AppState.addEventListener('change', followApp);
    return () => {
      clearInterval(check);
      appState.remove();
      leftAt = null;
    };
  }

  /** Nobody is signed in: whoever comes next begins unlocked. */
  async function forget(): Promise<void> {
    await restored;
    change({ isLocked: false });
    lastSaved = 0;
    // Whoever couldn't be read may come back with the next start, which then has to lock.
    if (await isSomebodyStored()) return;
    await runStore.remove(ACTIVITY_KEY).catch(() => {});
  }

  async function setAutoLockMinutes(autoLockMinutes: number): Promise<void> {
    change({ autoLockMinutes });
    // What can't be stored holds until the app ends.
    await AsyncStorage.setItem(MINUTES_KEY, String(autoLockMinutes)).catch(() => {});
  }

  return {
    current,
    subscribe,
    restore,
    watch,
    forget,
    operations: { unlock, recordActivity, setAutoLockMinutes },
  };
}

/** What can't be read may be somebody. */
async function isSomebodyStored(): Promise<boolean> {
  try {
    const { userId, chatUserId } = await readStoredUser();
    return Boolean(userId || chatUserId);
  } catch {
    return true;
  }
}

async function readStored() {
  const [minutes, activity] = await Promise.all([
    AsyncStorage.getItem(MINUTES_KEY),
    runStore.get(ACTIVITY_KEY),
  ]);
  return { minutes: parseInt(minutes ?? '', 10), wasSignedIn: activity !== null };
}
