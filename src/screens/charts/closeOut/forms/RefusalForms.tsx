/*
 * Renders the two refusal dispositions, one for declined care and one for declined transport. Both
 * pass their full props to a shared time field, which decides for itself whether to appear, and
 * send text edits through change one field at a time.
 */
import { FormField } from '@/components/fields/FormField';

import { DispositionDateTimeField } from '../DispositionDateTimeField';
import type { DispositionFormProps } from './formProps';

/** For a patient who declines to be treated. */
export function RefusedCareForm(props: DispositionFormProps) {
  const { entry, change } = props;
  return (
    <>
      <TimeOfRefusal {...props} />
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
export function RefusedTransportForm(props: DispositionFormProps) {
  // The reason is stored in refusalReason, the same field the refused care form edits under
  // another label, so text entered in one form shows in the other if both are given the same
  // entry.
  const { entry, change } = props;
  return (
    <>
      <TimeOfRefusal {...props} />
      <FormField
        multiline
        label="Reason for Declining"
        placeholder="Document the patient's stated reason for declining transport..."
        value={entry.refusalReason}
        onChangeText={(refusalReason) => change({ refusalReason })}
      />
    </>
  );
}

/**
 * Needs the whole props object because asksForTime, not either form, controls whether the time is
 * shown.
 */
function TimeOfRefusal({ entry, change, eventTimeZone, now, asksForTime }: DispositionFormProps) {
  // Rendering nothing leaves entry.at as it was; hiding the field does not clear a time already
  // set.
  if (!asksForTime) return null;
  return (
    <DispositionDateTimeField
      valueUtc={entry.at}
      timeZone={eventTimeZone}
      now={now}
      dateLabel="Date of Refusal"
      timeLabel="Time of Refusal"
      timeModalTitle="Time of Refusal"
      futureWarning="Time of refusal cannot be in the future"
      onChange={(at) => change({ at })}
    />
  );
}
