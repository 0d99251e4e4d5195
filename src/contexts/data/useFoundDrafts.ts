import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';

import { drafts } from '@/services/unsent/drafts';

/** What `find` finds among the drafts, as long as the screen is in view. What is sent meanwhile goes. */
export function useFoundDrafts<Found>(find: () => Promise<Found>, none: Found) {
  const [found, setFound] = useState(none);
  useFocusEffect(
    useCallback(() => {
      let isWanted = true;
      const read = () => void find().then((now) => isWanted && setFound(now));
      read();
      const stop = drafts.watch(read);
      return () => {
        isWanted = false;
        stop();
      };
    }, [find]),
  );
  return [found, setFound] as const;
}
