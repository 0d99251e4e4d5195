import { useEffect, useEffectEvent, useState } from 'react';

import { drafts } from '@/services/unsent/drafts';

/**
 * Where the draft of something new is kept. While the last one is on its way, the next has a place of its own: typed over
 * the last, it would replace that. Should the last one fail, a form that is still untouched shows it again.
 */
export function useDraftKey(key: string | undefined, isNew: boolean, isUntouched: boolean) {
  const [place, setPlace] = useState(() => placeFor(key, isNew));
  if (place.key !== key) setPlace(placeFor(key, isNew));
  const isBeside = place.under !== place.key;
  const comeBack = useEffectEvent(() => {
    if (key && isUntouched && !drafts.isOnItsWay(key)) setPlace({ key, under: key });
  });
  useEffect(() => (isBeside ? drafts.watch(() => comeBack()) : undefined), [isBeside]);
  return place.under;
}

const placeFor = (key: string | undefined, isNew: boolean) => ({
  key,
  under: key && isNew && drafts.isOnItsWay(key) ? drafts.nextTo(key) : key,
});
