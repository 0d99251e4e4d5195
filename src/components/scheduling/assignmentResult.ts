import { createResultSlot } from '@/lib/state/resultSlot';

/** Where a shift is worked, as the picker of tents and units leaves it for the shift forms. */
export interface AssignmentResult {
  /** As the picker was opened: which of the form's assignments this is. */
  mode: 'facility' | 'unit' | 'operations';
  /** The legacy id. Empty when the assignment was cleared. */
  id: string;
  label: string;
}

export const assignmentResult = createResultSlot<AssignmentResult>();
export const { consume: consumePendingAssignmentResult } = assignmentResult;
