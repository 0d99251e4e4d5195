import { useIsFocused } from '@react-navigation/native';
import { useEffect, useEffectEvent } from 'react';

import { takeSystemBack } from '@/services/device/systemBack';

/** As long as `isTaken` is true, the phone's back button calls `goBack` instead of leaving the screen. */
export function useSystemBack(isTaken: boolean, goBack: () => void): void {
  const isInFront = useIsFocused();
  const handleBack = useEffectEvent(goBack);
  useEffect(
    () => (isInFront && isTaken ? takeSystemBack(() => handleBack()) : undefined),
    [isInFront, isTaken],
  );
}
