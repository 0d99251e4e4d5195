/*
 * Defines how a chosen shift travels back from its picker screen to the form field that asked for
 * it.
 */
import type { LinkableShift } from '@/api/timesheets/queries';
import type { FieldResult } from '@/components/editors/editorHandBack';
import { asJson, type Picker } from '@/components/editors/pickers';
import { createResultSlot } from '@/lib/state/resultSlot';

/** The picker for one of a provider's shifts. */
export const linkShiftPicker: Picker<'LinkShiftPicker', LinkableShift> = {
  route: 'LinkShiftPicker',
  slot: createResultSlot<FieldResult>(),
  ...asJson(({ shiftId }) => Boolean(shiftId)),
};

/**
 * Consumes the waiting result even if its value can't be read as a shift; that case gives null,
 * just like an empty slot.
 */
export function consumePendingShift(): { fieldKey: string; shift: LinkableShift } | null {
  const result = linkShiftPicker.slot.consume();
  const shift = result && linkShiftPicker.read(result.value);
  return shift ? { fieldKey: result.fieldKey, shift } : null;
}
