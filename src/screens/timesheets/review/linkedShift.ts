import type { LinkableShift } from '@/api/timesheets/queries';
import { createResultSlot } from '@/lib/state/resultSlot';

/** What the picker of shifts leaves for the screen that opened it. */
export const linkedShift = createResultSlot<{ fieldKey: string; shift: LinkableShift }>();
export const consumePendingShift = linkedShift.consume;
