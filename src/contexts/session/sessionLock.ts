import AsyncStorage from '@react-native-async-storage/async-storage';
import { AppState, type AppStateStatus } from 'react-native';

import { readStoredUser } from '@/api/session/authUser';
import { createStore } from '@/lib/state/store';
import { runStore } from '@/services/device/runStore';

/** After how many minutes the app can lock. */
export const LOCK_OPTIONS: readonly number[] = [1, 5, 15, 30];

const MINUTES_KEY = 'sentrova_auto_lock_minutes';
/** When the app was last used. A start that finds this locks the app, since somebody was signed in. */
const ACTIVITY_KEY = 'sentrova_last_activity';

const MINUTE_MS = 60_000;
const CHECK_EVERY_MS = 10_000;
const SAVE_EVERY_MS = 30_000;

/** Decides when to lock an app that nobody uses while somebody is signed in. The screens under the lock stay as they are. */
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

  /** Checks whether the app is in use, for as long as somebody is signed in. */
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

  /** Call this when nobody is signed in: the next user begins with an unlocked app. */
  async function forget(): Promise<void> {
    await restored;
    change({ isLocked: false });
    lastSaved = 0;
    // A user who couldn't be read now may be back at the next start, which then has to lock.
    if (await isSomebodyStored()) return;
    await runStore.remove(ACTIVITY_KEY).catch(() => {});
  }

  async function setAutoLockMinutes(autoLockMinutes: number): Promise<void> {
    change({ autoLockMinutes });
    // If the phone can't store the choice, it holds until the app ends.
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

/** Whether the phone has stored a signed-in user. If that can't be read, there may be one. */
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
