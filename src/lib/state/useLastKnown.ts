import { useState } from 'react';

/** A record as it was last read, also once it is gone: for a form that is still about it. */
export function useLastKnown<Found>(found: Found): Found {
  const [known, setKnown] = useState(found);
  if (found && found !== known) setKnown(found);
  return found ?? known ?? found;
}
