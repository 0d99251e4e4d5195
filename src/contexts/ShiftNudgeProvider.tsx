import { createContext, useContext, useEffect, useState, type ComponentType, type ReactNode } from 'react';

import { fetchShiftNudge, subscribeToShiftNudges, type ShiftNudge } from '../api/shifts/nudges';
import { messageOf } from '../lib/errorText';
import { watchAppReturn } from '../services/appReturn';

import { useAuth } from './AuthProvider';
import { useSessionLock } from './SessionLockProvider';

export interface ShiftNudgeContextValue {
  nudge: ShiftNudge | null;
  clearNudge(): void;
}

const ShiftNudgeContext = createContext<ShiftNudgeContextValue>({ nudge: null, clearNudge() {} });

interface ShiftNudgeProviderProps {
  /** Hides everything else until the provider has said whether they still work. */
  cover: ComponentType;
  children: ReactNode;
}

export function ShiftNudgeProvider({ cover: Cover, children }: ShiftNudgeProviderProps) {
  const userId = useAuth().user?.userId;
  const { isLocked } = useSessionLock();
  const [found, setFound] = useState<ShiftNudge | null>(null);
  const [answered, setAnswered] = useState<ShiftNudge | null>(null);
  // A check from before the answer may still find the reminder.
  const nudge = found && answered && isSameReminder(found, answered) ? null : found;

  useEffect(() => (userId ? watchNudges(userId, setFound) : undefined), [userId]);

  return (
    <ShiftNudgeContext value={{ nudge, clearNudge: () => setAnswered(found) }}>
      {children}
      {nudge && !isLocked && <Cover />}
    </ShiftNudgeContext>
  );
}

export function useShiftNudge(): ShiftNudgeContextValue {
  return useContext(ShiftNudgeContext);
}

function isSameReminder(a: ShiftNudge, b: ShiftNudge): boolean {
  return a.shiftBubbleId === b.shiftBubbleId && a.lastNudgedIso === b.lastNudgedIso;
}

/** Looks at once, whenever the app comes to the front and whenever the server says so. */
function watchNudges(userId: string, show: (nudge: ShiftNudge | null) => void): () => void {
  let newestCheck = 0;
  async function check(): Promise<void> {
    const thisCheck = ++newestCheck;
    try {
      const nudge = await fetchShiftNudge(userId);
      if (thisCheck === newestCheck) show(nudge);
    } catch (error) {
      // What shows stays: an unanswered question says nothing.
      console.warn('[Shift] Nudge check failed:', messageOf(error));
    }
  }

  void check();
  const stopWatching = watchAppReturn(() => void check());
  const changes = subscribeToShiftNudges(userId, () => void check());
  return () => {
    newestCheck += 1;
    stopWatching();
    changes.unsubscribe();
    show(null);
  };
}
