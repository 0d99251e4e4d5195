import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';

import { drafts } from '@/services/unsent/drafts';

/** The drafts that `find` finds, while the screen is in front. A draft that is sent meanwhile disappears. */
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
