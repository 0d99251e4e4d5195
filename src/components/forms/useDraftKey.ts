import { useEffect, useEffectEvent, useState } from 'react';

import { drafts } from '@/services/unsent/drafts';

/**
 * The key of a form's draft. While a new record is being sent, the next one gets a key of its own, or its draft would
 * replace that of the first. If the first can't be sent, a form that is still untouched shows it again.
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
