import { useEffect } from 'react';

import { manualArticles, type SupportItem } from '@/api/support/items';
import { articleVisibleTo } from '@/api/support/manual';
import type { UserProfile } from '@/api/userProfile';
import { guardedFor } from '@/components/states/Guarded';
import { useLoaded, type Loaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';

export interface Manual extends Loaded<SupportItem[]> {
  /** Who reads. */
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

/** Everybody reads it, once it is known who they are: it shows what is written for them. */
export const forReaders = guardedFor({ feature: 'User Manual', test: () => true });

/** Whoever may not see a screen any more is led back. */
export function useCloseWhen(isHidden: boolean, navigation: { goBack: () => void }): void {
  useEffect(() => {
    if (isHidden) navigation.goBack();
  }, [isHidden, navigation]);
}
