import { useEffect, useState } from 'react';

import {
  fetchUserProfile,
  fetchUserProfileByAuthId,
  loadCachedUserProfile,
  type UserProfile,
} from '../api/userProfile';

import { useAuth } from './AuthProvider';

export type AccessTest = (profile: UserProfile, level: number) => boolean;

export interface AccessGuardState {
  /** Until the profile has been read anew. */
  loading: boolean;
  allowed: boolean;
  /** The profile that decided. */
  profile: UserProfile | null;
}

interface ReadProfile {
  userId: string;
  profile: UserProfile | null;
  isFresh: boolean;
}

/** Whether the user whom the app is seen as may use a screen. Whatever fails, denies. */
export function useAccessGuard(test: AccessTest): AccessGuardState {
  const { user } = useAuth();
  const userId = user?.userId;
  const hostedUserId = user?.chatUserId;
  const [read, setRead] = useState<ReadProfile | null>(null);

  useEffect(() => {
    if (userId === undefined) return;
    let isWanted = true;
    const keep = (profile: UserProfile | null, isFresh: boolean) => {
      if (isWanted) setRead({ userId, profile, isFresh });
    };
    void (async () => {
      keep(await loadCachedUserProfile(userId), false);
      // Whoever joined lately has no record under a legacy id.
      const reading = hostedUserId ? fetchUserProfileByAuthId(hostedUserId) : fetchUserProfile(userId);
      keep(await reading.catch(() => null), true);
    })();
    return () => {
      isWanted = false;
    };
  }, [userId, hostedUserId]);

  if (userId === undefined) return { loading: false, allowed: false, profile: null };
  if (read?.userId !== userId) return { loading: true, allowed: false, profile: null };
  const allowed = read.profile !== null && passes(test, read.profile);
  return { loading: !read.isFresh, allowed, profile: read.profile };
}

function passes(test: AccessTest, profile: UserProfile): boolean {
  try {
    return test(profile, profile.levelNumber);
  } catch {
    return false;
  }
}
