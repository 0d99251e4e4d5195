import type { FieldResult } from '@/components/editors/editorHandBack';
import { asJson, type Picker } from '@/components/editors/pickers';
import { createResultSlot } from '@/lib/state/resultSlot';

/** The place where a shift is worked. The picker of tents and units leaves it for the shift forms. */
export interface AssignmentResult {
  /** The assignment of the form for which the picker was opened. */
  mode: 'facility' | 'unit' | 'operations';
  /** The legacy id of the place. Empty when the assignment was cleared. */
  id: string;
  label: string;
}

export const assignmentPicker: Picker<'AssignmentPicker', AssignmentResult> = {
  route: 'AssignmentPicker',
  slot: createResultSlot<FieldResult>(),
  ...asJson(({ mode }) => mode !== undefined),
};

export function consumePendingAssignmentResult(): AssignmentResult | null {
  const result = assignmentPicker.slot.consume();
  return (result && assignmentPicker.read(result.value)) ?? null;
}

/** A tent or a unit that was just created in its form. */
export interface CreatedPlace {
  id: string;
  label: string;
  /** The level of care in a tent. */
  level?: string | null;
}

const asPlace = asJson<CreatedPlace>(({ id, label }) => Boolean(id && label));
const createdPlace = createResultSlot<FieldResult>();

export const facilityForm: Picker<'CreateFacility', CreatedPlace> = {
  route: 'CreateFacility',
  slot: createdPlace,
  ...asPlace,
};
export const unitForm: Picker<'CreateUnit', CreatedPlace> = {
  route: 'CreateUnit',
  slot: createdPlace,
  ...asPlace,
};
