import { useCallback } from 'react';

import { useFoundDrafts } from '@/contexts/data/useFoundDrafts';
import { drafts } from '@/services/unsent/drafts';

/** The drafts whose keys start with this text, by key, while the screen is in front. */
export function useKeptDrafts<Draft>(beginning: string) {
  const find = useCallback(() => drafts.findAll<Draft>(beginning), [beginning]);
  const [kept, setKept] = useFoundDrafts<ReadonlyMap<string, Draft>>(find, new Map());
  return {
    kept,
    discard(key: string) {
      void drafts.drop(key);
      setKept(new Map([...kept].filter(([other]) => other !== key)));
    },
  };
}
