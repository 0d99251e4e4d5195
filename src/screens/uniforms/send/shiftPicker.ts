import type { RecipientShift } from '@/api/uniforms/shipments';
import { asJson, type Picker } from '@/components/editors/pickers';
import type { FieldResult } from '@/components/editors/editorHandBack';
import { createResultSlot } from '@/lib/state/resultSlot';

export const shiftPicker: Picker<'UniformShiftPicker', RecipientShift> = {
  route: 'UniformShiftPicker',
  slot: createResultSlot<FieldResult>(),
  ...asJson<RecipientShift>(({ shiftId }) => typeof shiftId === 'string'),
};
