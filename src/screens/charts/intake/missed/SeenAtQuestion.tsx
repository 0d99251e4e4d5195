import { DateTimeRow } from '@/components/editors/DateTimeRow';
import { Question } from '@/components/steps/StepPanel';
import { formatDateTime24WithTz } from '@/lib/time/time24';
import type { MissedPatient } from '@/screens/charts/routes';

interface SeenAtQuestionProps extends Partial<MissedPatient> {
  /** An instant; empty until it was chosen. */
  value: string;
  onChange: (seenAt: string) => void;
}

/** Asks when a patient was treated who is charted afterwards. Doesn't show for other patients. */
export function SeenAtQuestion({ seenAround, timeZone, value, onChange }: SeenAtQuestionProps) {
  if (!seenAround && !value) return null;
  return (
    <Question
      label="When was the patient seen?"
      help={value ? undefined : 'Required — the chart keeps this as the intake time'}
    >
      <DateTimeRow
        label="Seen"
        title="Patient Seen"
        fieldKey="seenAt"
        icon="time-outline"
        value={formatSeenAt(value, timeZone)}
        placeholder="Select date and time"
        openAt={value || seenAround}
        isPast
        zone={timeZone || null}
        minuteStep={1}
        onEdited={onChange}
      />
    </Question>
  );
}

export const formatSeenAt = (seenAt: string, timeZone?: string) =>
  seenAt && formatDateTime24WithTz(seenAt, timeZone || null);
