import { useEffect } from 'react';
import { AppState } from 'react-native';

import type { Shift } from '@/api/shifts/shift';
import { getMsUntilShiftStart } from '@/api/shifts/timing';
import type { LegacyUserId } from '@/lib/ids';
import { isConnected } from '@/services/connection';
import { followLive } from '@/services/data/live';

export const POLL_INTERVALS = {
  FOREGROUND_NO_SHIFT: 60_000,
  FOREGROUND_SHIFT_SOON: 30_000,
  FOREGROUND_CHECKED_IN: 60_000,
};

const SOON_MS = 30 * 60_000;
const TRIED_AGAIN_MS = 30_000;

interface ShiftPollingOptions {
  activeShift: Shift | null;
  /** Null when nobody is signed in. */
  userId: LegacyUserId | null;
  /** The last read failed, or takes long. */
  isOld: boolean;
  mayShow: (shiftRowId: unknown) => boolean;
  onPoll: () => Promise<void>;
}

/**
 * Reads the provider's shifts again when one changes, and regularly while the last read has failed or there is no live
 * connection.
 */
export function useShiftPolling(options: ShiftPollingOptions): void {
  const { activeShift, userId, isOld, mayShow, onPoll } = options;
  const pollMs = calculatePollInterval(activeShift);
  useEffect(() => {
    if (!userId) return;
    const follower = followLive({
      name: `shifts-${userId}`,
      feeds: [
        { table: 'shifts', filter: `provider=eq.${userId}` },
        // A shift that was withdrawn or went to somebody else no longer passes the filter above. The provider gets a
        // notification of it, unless they never heard that the shift was theirs: then only `shift_withdrawals` reports it.
        { table: 'shift_withdrawals', event: 'INSERT' },
        { table: 'notice_changes', event: 'INSERT', filter: 'category=eq.shift' },
      ],
      reload: onPoll,
      pollMs,
      onEvent({ table, row }) {
        // The server also reports other people's shifts that were withdrawn.
        if (table !== 'shift_withdrawals' || (row?.shift_ids as string[]).some(mayShow)) follower.reload();
      },
    });
    return follower.stop;
  }, [userId, mayShow, onPoll, pollMs]);
  // A live connection tells of changes, not of a read that failed.
  useEffect(() => {
    if (!userId || !isOld) return;
    const again = () => AppState.currentState === 'active' && isConnected() && void onPoll();
    const timer = setInterval(again, TRIED_AGAIN_MS);
    return () => clearInterval(timer);
  }, [userId, isOld, onPoll]);
}

export function calculatePollInterval(activeShift: Shift | null): number {
  if (!activeShift) return POLL_INTERVALS.FOREGROUND_NO_SHIFT;
  if (activeShift.status === 'checked_in') return POLL_INTERVALS.FOREGROUND_CHECKED_IN;
  const untilStart = getMsUntilShiftStart(activeShift);
  return untilStart > 0 && untilStart <= SOON_MS
    ? POLL_INTERVALS.FOREGROUND_SHIFT_SOON
    : POLL_INTERVALS.FOREGROUND_NO_SHIFT;
}
