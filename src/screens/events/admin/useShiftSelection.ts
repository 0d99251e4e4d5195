/*
 * Keeps the ids of the shifts picked in a list and derives from them the ids that still occur in
 * the list it is given. Callers that act on the selection need `selectedIds`, because the set
 * behind it may hold ids whose shifts are gone. Selecting mode and the picked ids are separate
 * states, and only `end` changes both.
 */
import { useCallback, useMemo, useState } from 'react';

import type { AdminShift } from '@/api/scheduling/shifts/adminShifts';
import { isDraftShift } from '@/api/scheduling/shifts/shiftStatus';
import { toggledIn } from '@/lib/toggled';

export type ShiftSelection = ReturnType<typeof useShiftSelection>;

const NONE: ReadonlySet<string> = new Set();

/** Which of a day's shifts are to be changed together. */
export function useShiftSelection(shifts: readonly AdminShift[]) {
  const [isSelecting, setSelecting] = useState(false);
  const [picked, setPicked] = useState(NONE);
  const clear = useCallback(() => setPicked(NONE), []);

  const toggle = useCallback(
    ({ shiftId }: AdminShift) => setPicked((before) => toggledIn(before, shiftId)),
    [],
  );
  /** Shifts that somebody else has deleted meanwhile drop out. */
  const selectedIds = useMemo(
    () => shifts.map(({ shiftId }) => shiftId).filter((id) => picked.has(id)),
    [shifts, picked],
  );
  // Replaces the selection instead of adding to it: with a and b picked, selecting the open shifts
  // c and d leaves just c and d.
  const pick = (isWanted: (shift: AdminShift) => boolean) =>
    setPicked(new Set(shifts.filter(isWanted).map(({ shiftId }) => shiftId)));

  return {
    isSelecting,
    selectedIds,
    isSelected: (shiftId: string) => picked.has(shiftId),
    toggle,
    clear,
    begin: () => setSelecting(true),
    end() {
      setSelecting(false);
      clear();
    },
    selectAll: () => pick(() => true),
    selectOpen: () => pick(({ isOpen }) => isOpen),
    selectUnpublished: () => pick(isDraftShift),
  };
}
