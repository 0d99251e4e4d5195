import { useCallback, useEffect, useState } from 'react';

import type { UserProfile } from '@/api/userProfile';

import { useAuth } from './AuthProvider';

export type AccessTest = (profile: UserProfile, level: number) => boolean;

export interface AccessGuardState {
  /** True while the server is being asked about a user whom the known profile doesn't let in. */
  loading: boolean;
  allowed: boolean;
  /** The profile that decided. */
  profile: UserProfile | null;
  /** The server couldn't be asked, so nothing has been refused either. */
  unanswered: boolean;
  askAgain: () => void;
}

/**
 * Whether the user may open a screen, by the session's profile. While an administrator sees the app as somebody else, that
 * person's profile counts. Only the server denies.
 */
export function useAccessGuard(test: AccessTest): AccessGuardState {
  const { user, userProfile, refreshProfile } = useAuth();
  const userId = user?.userId;
  const allowed = userProfile !== null && passes(test, userProfile);
  const [answer, setAnswer] = useState<{ userId: string; isTold: boolean } | null>(null);
  const isAnswered = answer !== null && answer.userId === userId;

  useEffect(() => {
    if (userId === undefined || allowed || isAnswered) return;
    let isWanted = true;
    void refreshProfile().then((isTold) => isWanted && setAnswer({ userId, isTold }));
    return () => {
      isWanted = false;
    };
  }, [userId, allowed, isAnswered, refreshProfile]);

  const isDecided = userId === undefined || allowed || isAnswered;
  return {
    loading: !isDecided,
    allowed,
    profile: userProfile,
    unanswered: !allowed && isAnswered && !answer.isTold,
    askAgain: useCallback(() => setAnswer(null), []),
  };
}

function passes(test: AccessTest, profile: UserProfile): boolean {
  try {
    return test(profile, profile.levelNumber);
  } catch {
    return false;
  }
}
