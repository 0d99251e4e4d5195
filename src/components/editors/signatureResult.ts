import { createResultSlot } from '@/lib/state/resultSlot';

import type { FieldResult } from './editorHandBack';

/** What the signature screen leaves: `useEditedField('witness', setWitness, signatureResult)`. */
export const signatureResult = createResultSlot<FieldResult>();

export function consumePendingSignature(): { fieldKey: string; data: string } | null {
  const result = signatureResult.consume();
  return result && { fieldKey: result.fieldKey, data: result.value };
}
