import { createContext, useContext, useEffect, useState, type ReactNode } from 'react';

import { fetchShiftNudge, type ShiftNudge } from '@/api/shifts/nudges';
import type { LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { followLive } from '@/services/data/live';

import { useAuth } from '../session/AuthProvider';

export interface ShiftNudgeContextValue {
  nudge: ShiftNudge | null;
  clearNudge(): void;
  /**
   * While it is held, the reminder stays although the server no longer finds it: the first step of a check-out ends the
   * shift, but the hours end only with the last step.
   */
  holdNudge(isHeld: boolean): void;
}

const ShiftNudgeContext = createContext<ShiftNudgeContextValue>({
  nudge: null,
  clearNudge() {},
  holdNudge() {},
});

export function ShiftNudgeProvider({ children }: { children: ReactNode }) {
  const userId = useAuth().user?.userId;
  const [found, setFound] = useState<ShiftNudge | null>(null);
  const [answered, setAnswered] = useState<ShiftNudge | null>(null);
  // A check that began before the provider's answer may still find the reminder.
  const open = found && answered && isSameReminder(found, answered) ? null : found;
  const [held, setHeld] = useState<ShiftNudge | null>(null);
  const nudge = held ?? open;

  useEffect(() => {
    if (!userId) return;
    // The same reminder stays the same object: somebody may be choosing a time for it.
    const keep = (now: ShiftNudge | null) => (before: ShiftNudge | null) =>
      now && before && isSameReminder(now, before) ? before : now;
    const stop = watchNudges(userId, (now) => setFound(keep(now)));
    return () => {
      stop();
      setHeld(null);
    };
  }, [userId]);

  function clearNudge() {
    setAnswered(nudge);
    setHeld(null);
  }
  const holdNudge = (isHeld: boolean) => setHeld(isHeld ? nudge : null);

  return <ShiftNudgeContext value={{ nudge, clearNudge, holdNudge }}>{children}</ShiftNudgeContext>;
}

export function useShiftNudge(): ShiftNudgeContextValue {
  return useContext(ShiftNudgeContext);
}

function isSameReminder(a: ShiftNudge, b: ShiftNudge): boolean {
  return a.shiftBubbleId === b.shiftBubbleId && a.lastNudgedIso === b.lastNudgedIso;
}

/** Looks for a reminder at once, and again whenever the server may have sent this provider one. */
function watchNudges(userId: LegacyUserId, show: (nudge: ShiftNudge | null) => void): () => void {
  let isOver = false;
  async function check(): Promise<void> {
    try {
      const nudge = await fetchShiftNudge(userId);
      if (!isOver) show(nudge);
    } catch (error) {
      // The reminder on the screen stays: a failed check says nothing about it.
      console.warn('[Shift] Nudge check failed:', messageOf(error));
      throw error;
    }
  }

  const feeds = [
    { table: 'shifts', event: 'UPDATE' as const, filter: `provider=eq.${userId}` },
    // No filter: the server reports to each provider only their own rollovers.
    { table: 'shift_rollover_pending', event: 'UPDATE' as const },
  ];
  const follower = followLive({ name: `shift-nudge-${userId}`, feeds, reload: check });
  follower.reload();
  return () => {
    isOver = true;
    follower.stop();
    show(null);
  };
}
