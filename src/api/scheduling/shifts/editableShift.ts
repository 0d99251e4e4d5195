import { messageOf } from '@/lib/text/errorText';
import type { Read } from '@/services/data/reads';
import {
  fetchShiftEvent,
  getShiftAssignment,
  type ShiftAssignment,
  type ShiftEvent,
} from '@/api/shifts/assignment';
import { initializeStatesCache, isStatesCacheReady } from '@/api/usStates';

import { fetchAdminShifts, type AdminShift } from './adminShifts';

/** A shift with all that its form shows. */
export type EditableShift = AdminShift & Omit<ShiftAssignment, keyof AdminShift>;

/** Null when the shift is gone. */
export const editableShift = (shiftId: string): Read<EditableShift | null> => ({
  name: ['marketplace', 'editable-shift', shiftId],
  async load() {
    const [[shift], assignment] = await Promise.all([
      fetchAdminShifts({ shiftId }),
      getShiftAssignment(shiftId),
      readyStates(),
    ]);
    return shift && assignment ? { ...assignment, ...shift, providerId: shift.providerId } : null;
  },
  // If the event is moved, the shift may lie outside it.
  follows: [{ table: 'shifts', filter: `bubble_id=eq.${shiftId}` }, { table: 'events' }],
});

/** What a new shift takes over from its event. Null when the event is gone. */
export const shiftEvent = (eventId: string): Read<ShiftEvent | null> => ({
  name: ['marketplace', 'shift-event', eventId],
  load: async () => (await Promise.all([fetchShiftEvent(eventId), readyStates()]))[0],
  follows: [{ table: 'events', filter: `bubble_id=eq.${eventId}` }],
});

/** Loads the names of the states. Without them, forms show a state as it is stored. */
async function readyStates(): Promise<void> {
  if (isStatesCacheReady()) return;
  await initializeStatesCache().catch((error) => console.warn('[Scheduling] No states:', messageOf(error)));
}
