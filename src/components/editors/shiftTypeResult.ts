import { createResultSlot } from '@/lib/state/resultSlot';

import type { FieldResult } from './editorHandBack';

/** What the picker of shift types leaves: `useEditedField('shiftTypeSelection', setType, shiftTypeResult)`. */
export const shiftTypeResult = createResultSlot<FieldResult>();
export const { consume: consumePendingShiftType } = shiftTypeResult;
