import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';

import { drafts } from '@/services/drafts';

/** The drafts whose keys begin so, by their keys, whenever the screen comes into view. */
export function useKeptDrafts<Draft>(beginning: string) {
  const [kept, setKept] = useState<ReadonlyMap<string, Draft>>(new Map());
  useFocusEffect(
    useCallback(() => {
      let isWanted = true;
      void drafts.findAll<Draft>(beginning).then((found) => isWanted && setKept(found));
      return () => {
        isWanted = false;
      };
    }, [beginning]),
  );
  return {
    kept,
    discard(key: string) {
      void drafts.drop(key);
      setKept(new Map([...kept].filter(([other]) => other !== key)));
    },
  };
}
