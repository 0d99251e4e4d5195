import type { FieldResult } from '@/components/editors/editorHandBack';
import { asText, type Picker } from '@/components/editors/pickers';
import { createResultSlot } from '@/lib/state/resultSlot';

/** Lets the user pick the type of a shift, such as "EMT". */
export const shiftTypePicker: Picker<'ShiftTypePicker', string> = {
  route: 'ShiftTypePicker',
  slot: createResultSlot<FieldResult>(),
  ...asText,
};
export const consumePendingShiftType = shiftTypePicker.slot.consume;
