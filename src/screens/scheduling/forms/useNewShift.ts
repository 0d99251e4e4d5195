/*
 * Keeps only the user's own choices in state and lays them over suggestions, which are worked out
 * again on each render from the chosen event and the default date. A suggestion therefore follows
 * the event until its field is changed.
 */
import { useState } from 'react';

import { shiftEvent } from '@/api/scheduling/shifts/editableShift';
import { useLoaded } from '@/contexts/data/useLoaded';

import { revived } from '../eventFields/useEventDates';
import type { SchedulingRoutes } from '../routes';

import { newShiftValues, type ShiftFormState } from './shiftForm';

/** The values of a new shift: what the user has chosen, and suggestions for the rest. */
export function useNewShift({
  preselectedEventId: id,
  preselectedEventName: name,
  defaultDate,
}: NonNullable<SchedulingRoutes['CreateShift']> = {}) {
  // An event is preselected only if both its id and name are given.
  const [chosen, setChosen] = useState<Partial<ShiftFormState>>(id && name ? { event: { id, name } } : {});
  const event = useLoaded(chosen.event ? shiftEvent(chosen.event.id) : null);

  return {
    values: { ...newShiftValues(event.data, defaultDate), ...chosen },
    // Merges into the latest choices, so two changes in a row don't undo each other.
    change: (changes: Partial<ShiftFormState>) => setChosen((before) => ({ ...before, ...changes })),
    entry: [chosen, (kept: Partial<ShiftFormState>) => setChosen(revived(kept))] as const,
    event,
  };
}
