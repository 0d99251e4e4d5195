import { useEffect, useState } from 'react';
import { AppState } from 'react-native';

import { afterStart } from '../lib/state/afterStart';
import { isAutoReloadBlocked } from '../services/autoReload';
import { downloadUpdate, isUpdateAvailable, reloadApp } from '../services/device/appUpdates';

const CHECKED_EVERY_MS = 5 * 60_000;
const MIN_GAP_MS = 60_000;
/** After this long, users have lost the thread anyway, so the app may reload without asking. */
const LONG_AWAY_MS = 3 * 60_000;

/**
 * Whether a newer version has been downloaded and waits for the user's word. After a long time away the app takes it
 * without asking, unless a screen holds work that isn't saved.
 */
export function useUpdateOffer() {
  const [offer, setOffer] = useState<'none' | 'open' | 'dismissed'>('none');
  const isOpen = offer === 'open';
  const [check] = useState(() =>
    makeCheck(() => setOffer((before) => (before === 'dismissed' ? before : 'open'))),
  );

  useEffect(() => {
    const callOff = afterStart(() => void check());
    const stopFollowing = followReturns(check);
    return () => {
      callOff();
      stopFollowing();
    };
  }, [check]);

  useEffect(() => {
    if (isOpen) return;
    const timer = setInterval(() => void check(), CHECKED_EVERY_MS);
    return () => clearInterval(timer);
  }, [check, isOpen]);

  return { isOpen, dismiss: () => setOffer('dismissed') };
}

type Check = (awayMs?: number) => Promise<void>;

function makeCheck(onDownloaded: () => void): Check {
  let checkedAt = 0;
  return async (awayMs) => {
    if (awayMs === undefined && Date.now() - checkedAt < MIN_GAP_MS) return;
    checkedAt = Date.now();
    try {
      if (!(await isUpdateAvailable())) return;
      await downloadUpdate();
      if (awayMs !== undefined && awayMs >= LONG_AWAY_MS && !isAutoReloadBlocked()) await reloadApp();
      else onDownloaded();
    } catch {
      // The next check tries again.
    }
  };
}

function followReturns(check: Check): () => void {
  let leftAt: number | undefined;
  const listener = AppState.addEventListener('change', (state) => {
    if (state === 'background') leftAt = Date.now();
    if (state !== 'active') return;
    void check(leftAt === undefined ? undefined : Date.now() - leftAt);
    leftAt = undefined;
  });
  return () => listener.remove();
}
