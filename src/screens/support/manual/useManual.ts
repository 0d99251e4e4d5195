import { useEffect } from 'react';

import { manualArticles, type SupportItem } from '@/api/support/items';
import { articleVisibleTo } from '@/api/support/manual';
import type { UserProfile } from '@/api/userProfile';
import { guardedFor } from '@/components/states/Guarded';
import { useLoaded, type Loaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';

export interface Manual extends Loaded<SupportItem[]> {
  /** The reader's profile. */
  profile: UserProfile | null;
  level: number;
  isVisible: (article: SupportItem) => boolean;
}

export function useManual(): Manual {
  const profile = useAuth().userProfile;
  const level = profile?.levelNumber ?? 0;
  return {
    ...useLoaded(manualArticles),
    profile,
    level,
    isVisible: (article) => articleVisibleTo(article, profile, level),
  };
}

/** Everybody may read the manual. The guard only waits for the user's profile, which decides what the manual shows. */
export const forReaders = guardedFor({ feature: 'User Manual', test: () => true });

/** Goes back if the user may no longer see a screen. */
export function useCloseWhen(isHidden: boolean, navigation: { goBack: () => void }): void {
  useEffect(() => {
    if (isHidden) navigation.goBack();
  }, [isHidden, navigation]);
}
