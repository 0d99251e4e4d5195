/*
 * Takes one position when the component mounts and returns it as state. Until then both the
 * position and the error are null; afterwards one of them is set. `takeFix` turns failures into a
 * result with an error text, so the hook itself has nothing to catch.
 */
import { Accuracy } from 'expo-location';
import { useEffect, useState } from 'react';

import type { Coordinates } from '@/lib/places/coordinates';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { isExact } from '@/services/location/exactPosition';
import { findPosition } from '@/services/location/findPosition';
import { allowPosition } from '@/services/location/foregroundPosition';

const TIME_LIMIT_MS = 15_000;

export interface PositionFix {
  position: Coordinates | null;
  isApproximate?: boolean;
  /** Why the position isn't known. */
  error: string | null;
}

/** Where somebody stood when they opened the sheet. */
export function usePositionFix(): PositionFix {
  const [fix, setFix] = useState<PositionFix>({ position: null, error: null });
  useEffect(() => {
    // Cleared on unmount, so that a late answer is dropped instead of setting state.
    let isWanted = true;
    void takeFix().then((taken) => isWanted && setFix(taken));
    return () => void (isWanted = false);
  }, []);
  return fix;
}

async function takeFix(): Promise<PositionFix> {
  try {
    const permission = await allowPosition();
    if (!permission.granted) {
      // Told apart from a failed reading, because trying again doesn't help here.
      return { position: null, error: 'Location permission denied. Enable it in Settings to flag down.' };
    }
    const asked = findPosition({ accuracy: Accuracy.High });
    const { coords } = await withTimeLimit(asked, TIME_LIMIT_MS, 'Location');
    const position = { lat: coords.latitude, lng: coords.longitude };
    // Whether the position is approximate is judged by the permission, not by the accuracy of this
    // reading.
    return { position, isApproximate: !isExact(permission), error: null };
  } catch {
    return { position: null, error: 'Could not read GPS. Try again or check location services.' };
  }
}
