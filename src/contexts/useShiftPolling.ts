import { useEffect, useEffectEvent, useRef } from 'react';
import { AppState } from 'react-native';

import type { Shift } from '../api/shifts/shift';
import { getMsUntilShiftStart } from '../api/shifts/timing';
import { messageOf } from '../lib/errorText';

export const POLL_INTERVALS = {
  FOREGROUND_NO_SHIFT: 60_000,
  FOREGROUND_SHIFT_SOON: 30_000,
  FOREGROUND_CHECKED_IN: 60_000,
};

const SOON_MS = 30 * 60_000;
const LEAST_GAP_MS = 5_000;

interface ShiftPollingOptions {
  activeShift: Shift | null;
  isAuthenticated: boolean;
  onPoll: () => Promise<void>;
}

/** Polls for a signed-in user while the app is in front, and at once when it comes back there. */
export function useShiftPolling({ activeShift, isAuthenticated, onPoll }: ShiftPollingOptions): void {
  const lastPollAt = useRef(-Infinity);
  const poll = useEffectEvent(() => {
    if (Date.now() - lastPollAt.current < LEAST_GAP_MS) return;
    lastPollAt.current = Date.now();
    onPoll().catch((error) => console.warn('[useShiftPolling] Poll failed:', messageOf(error)));
  });
  useEffect(() => {
    if (!isAuthenticated) return;
    return keepPolling(() => poll(), calculatePollInterval(activeShift));
  }, [activeShift, isAuthenticated]);
}

export function calculatePollInterval(activeShift: Shift | null): number {
  if (!activeShift) return POLL_INTERVALS.FOREGROUND_NO_SHIFT;
  if (activeShift.status === 'checked_in') return POLL_INTERVALS.FOREGROUND_CHECKED_IN;
  const untilStart = getMsUntilShiftStart(activeShift);
  return untilStart > 0 && untilStart <= SOON_MS
    ? POLL_INTERVALS.FOREGROUND_SHIFT_SOON
    : POLL_INTERVALS.FOREGROUND_NO_SHIFT;
}

function keepPolling(poll: () => void, everyMs: number): () => void {
  let timer: ReturnType<typeof setInterval> | undefined;
  const start = () => {
    clearInterval(timer);
    timer = setInterval(poll, everyMs);
  };
  if (AppState.currentState === 'active') start();
  const appState = AppState.addEventListener('change', (appNow) => {
    if (appNow === 'active') {
      poll();
      start();
    } else {
      clearInterval(timer);
    }
  });
  return () => {
    appState.remove();
    clearInterval(timer);
  };
}
