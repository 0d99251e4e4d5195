import { useIsFocused } from '@react-navigation/native';
import { useEffect, useEffectEvent } from 'react';

import { takeSystemBack } from '@/services/device/systemBack';

/** Lets the phone's own back do something else than leave the screen, for as long as it is taken. */
export function useSystemBack(isTaken: boolean, goBack: () => void): void {
  const isInFront = useIsFocused();
  const handleBack = useEffectEvent(goBack);
  useEffect(
    () => (isInFront && isTaken ? takeSystemBack(() => handleBack()) : undefined),
    [isInFront, isTaken],
  );
}
