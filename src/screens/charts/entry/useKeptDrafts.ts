import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';

import { drafts } from '@/services/drafts';

/** The drafts whose keys begin so, by their keys, as long as the screen is in view. What is sent meanwhile goes. */
export function useKeptDrafts<Draft>(beginning: string) {
  const [kept, setKept] = useState<ReadonlyMap<string, Draft>>(new Map());
  useFocusEffect(
    useCallback(() => {
      let isWanted = true;
      const read = () => void drafts.findAll<Draft>(beginning).then((found) => isWanted && setKept(found));
      read();
      const stop = drafts.watch(read);
      return () => {
        isWanted = false;
        stop();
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
