import { FormField } from '@/components/fields/FormField';

import type { DispositionFormProps } from './formProps';

/** For a patient who declines to be treated. */
export function RefusedCareForm({ entry, change }: DispositionFormProps) {
  return (
    <>
      <FormField
        multiline
        label="Care Suggested"
        placeholder="Describe the care that was recommended..."
        value={entry.careSuggested}
        onChangeText={(careSuggested) => change({ careSuggested })}
      />
      <FormField
        multiline
        label="Reason for Refusal"
        placeholder="Document the patient's stated reason for refusing care..."
        value={entry.refusalReason}
        onChangeText={(refusalReason) => change({ refusalReason })}
      />
    </>
  );
}

/** For a patient who was treated and won't go to a hospital. */
export function RefusedTransportForm({ entry, change }: DispositionFormProps) {
  return (
    <FormField
      multiline
      label="Reason for Declining"
      placeholder="Document the patient's stated reason for declining transport..."
      value={entry.refusalReason}
      onChangeText={(refusalReason) => change({ refusalReason })}
    />
  );
}
