/*
 * Shows the count of deceased patients for one pending report and sends the user's approval or
 * rejection. The count comes from the automatic one, which may change while the dialog is open,
 * until the user types another. answer checks it and sends it through run, which leads either to
 * closing the dialog or to a message at the field. Both buttons and the field are disabled while
 * an answer is on its way.
 */
import { useState } from 'react';

import {
  answerReport,
  deceasedCountIn,
  pendingReports,
  type ReportConfirmationRequest,
} from '@/api/home/reportConfirmations';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { useSending } from '@/components/forms/useSending';
import { Dialog } from '@/components/overlays/Dialog';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatDayLocally } from '@/lib/time/days';
import { formatTime24 } from '@/lib/time/time24';

interface ConfirmationModalProps {
  request: ReportConfirmationRequest;
  onClose: () => void;
}

/**
 * The keys are also the actions that answerReport takes, and the type of answer's parameter comes
 * from them.
 */
const SUCCESS = {
  approve: ['Report approved', 'The PDF is being generated and emailed now.'],
  reject: ['Report cancelled', 'This firing will not send.'],
} as const;

/** Asks whether a report's count of deaths is right before it leaves the firm. */
export function ConfirmationModal({ request, onClose }: ConfirmationModalProps) {
  const { id, eventName } = request;
  // Charts may be corrected while the dialog is open, which changes the count.
  const waiting = useLoaded(pendingReports).data?.find((report) => report.id === id);
  // The request that was passed in serves until the list has loaded, and again if the report is no
  // longer in it.
  const { autoDeceasedCount } = waiting ?? request;
  // Null until somebody types, so the field follows the automatic count: if that goes from 3 to 2,
  // the field does too. After typing 4 it stays at 4. An emptied field is an empty string and not
  // null, so it stays empty instead of jumping back to the automatic count.
  const [typed, setTyped] = useState<string | null>(null);
  const count = typed ?? String(autoDeceasedCount);
  const [error, setError] = useState<string | null>(null);
  // Keeps the last answer after sending ends, so it means something only together with isSending:
  // it picks the button that shows as busy.
  const [running, setRunning] = useState<keyof typeof SUCCESS | null>(null);
  const { isSending, run } = useSending();

  async function answer(action: keyof typeof SUCCESS) {
    setError(null);
    // Undefined and null differ here. A rejection carries no count, so it goes out whatever the
    // field holds. Null is the result for text that isn't a valid count, and stops an approval
    // before anything is sent.
    const deceased = action === 'approve' ? deceasedCountIn(count) : undefined;
    if (deceased === null) return setError('Deceased count must be 0 or a positive number.');
    setRunning(action);
    // The automatic count goes along with the entered one: if 3 were counted and 4 typed, both are
    // sent.
    await run(() => answerReport(id, action, deceased, autoDeceasedCount), {
      // A failure is told at the field, without its title, and the dialog stays open for another
      // try.
      tell: (_title, message) => setError(message),
      success: () => SUCCESS[action],
      then: onClose,
    });
  }

  return (
    <Dialog
      title="Confirm progress report"
      waits
      onClose={onClose}
      right={<IconButton icon="close" label="Close" onPress={onClose} />}
    >
      <Text color="textSecondary">{`${eventName}  ·  ${formatPeriod(request)}`}</Text>
      <FormField
        label="Deceased patients"
        keyboardType="number-pad"
        value={count}
        onChangeText={setTyped}
        error={error ?? undefined}
        disabled={isSending}
      />
      <Text size="label" color="textSecondary">
        Auto count from chart records: <Text size="label">{autoDeceasedCount}</Text>
        {
          ". Adjust if a chart wasn't marked yet (or was marked in error), then approve to send. Reject cancels this firing — the schedule won't retry."
        }
      </Text>
      <Text size="label" color="textSecondary">
        The count may include earlier deaths not yet in any report. Subtract any you already added by hand to
        an earlier report.
      </Text>
      <Row wrap gap="sm" justify="end">
        <Button
          kind="destructive"
          label="Reject"
          busy={isSending && running === 'reject'}
          disabled={isSending}
          onPress={() => void answer('reject')}
        />
        <Button
          label="Approve & send"
          busy={isSending && running === 'approve'}
          disabled={isSending}
          onPress={() => void answer('approve')}
        />
      </Row>
    </Dialog>
  );
}

/** The report's period, by the phone's clock. */
export function formatPeriod({ periodStartAt, periodEndAt }: ReportConfirmationRequest): string {
  // The spaces within each time don't break, so a narrow line can wrap only beside the arrow: 'Jan
  // 5, 08:00' stays in one piece.
  return [periodStartAt, periodEndAt]
    .map((time) => `${formatDayLocally(time, 'Jan 5')}, ${formatTime24(time)}`.replaceAll(' ', '\u00a0'))
    .join(' → ');
}
