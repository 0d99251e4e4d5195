import { useEffect, useState } from 'react';

import type { Coordinates } from '@/lib/places/coordinates';
import { getPositionIfAllowed } from '@/services/location/foregroundPosition';

/** The user's position. It is null until it is known, which may never be. */
export function useOwnPosition(): Coordinates | null {
  const [position, setPosition] = useState<Coordinates | null>(null);
  useEffect(() => {
    let shown = true;
    void getPositionIfAllowed().then((own) => {
      if (shown) setPosition(own);
    });
    return () => {
      shown = false;
    };
  }, []);
  return position;
}
