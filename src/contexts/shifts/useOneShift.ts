import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';

import type { Shift } from '@/api/shifts/shift';

import { useShift } from './ShiftProvider';

interface Opening {
  /** The shift as the opening screen has it. */
  shift?: Shift;
  /** Whether the user may see everybody's shifts. */
  ofAnybody?: boolean;
}

interface Answer {
  about: string;
  /**
   * Whether the shift was the provider's own. It is read again when it is withdrawn from them, or becomes theirs, while they
   * look at it.
   */
  isOwn: boolean;
  /** Undefined when the server couldn't be asked. */
  found: Shift | null | undefined;
}

/**
 * A shift for a page of its own. It shows at once if another screen has it, and is read again each time the page comes to
 * the front. It also follows what is done to the shift elsewhere in the app.
 */
export function useOneShift(shiftId: string | undefined, { shift: given, ofAnybody = false }: Opening = {}) {
  const { activeShift, upcomingShifts, openShifts, readShift } = useShift();
  const [answer, setAnswer] = useState<Answer | null>(null);
  const isSame = (known: Shift | null | undefined) => known?.shiftId === shiftId;
  const isOwn = upcomingShifts.some(isSame);

  const refresh = useCallback(async () => {
    if (!shiftId) return;
    const found = await readShift(shiftId, ofAnybody);
    setAnswer({ about: shiftId, isOwn, found });
  }, [shiftId, isOwn, ofAnybody, readShift]);
  useFocusEffect(useCallback(() => void refresh(), [refresh]));

  const isAnswered = answer !== null && answer.about === shiftId && answer.isOwn === isOwn;
  const opened = isAnswered && answer.found === null ? null : given;
  const shift = shiftId
    ? ([activeShift, ...upcomingShifts, openShifts[shiftId], opened].find(isSame) ?? null)
    : null;
  return {
    shift,
    isLoading: Boolean(shiftId) && !shift && !isAnswered,
    /** Nothing to show, since the server couldn't be asked. */
    failed: !shift && isAnswered && answer.found === undefined,
    refresh,
  };
}
