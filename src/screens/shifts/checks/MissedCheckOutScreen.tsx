import { useState } from 'react';

import { explainOffTimeFailure, isPastEnd, offTimeProblem } from '@/api/timesheets/missedCheckOut';
import { enterOffTime } from '@/api/timesheets/offTime';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { FieldError } from '@/components/fields/FieldFrame';
import { FormField } from '@/components/fields/FormField';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EventTimeRow, formatEventClock } from '@/components/shifts/EventTimeRow';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useNow } from '@/lib/time/useNow';
import { showAlert } from '@/services/alert';
import { changed } from '@/services/data/reads';

import type { ShiftRoutes } from '../routes';

/** Where somebody says afterwards when they really finished. It ends the shift and its timesheet. */
export function MissedCheckOutScreen({
  route: { params },
  navigation,
}: ScreenProps<ShiftRoutes, 'MissedCheckOut'>) {
  const { timesheetId, scheduledEnd, checkInTime, eventTimeZone } = params;
  const { refreshCurrentShift } = useShift();
  const [offTime, setOffTime] = useState(() => new Date());
  const [isPicked, setPicked] = useState(false);
  const [reason, setReason] = useState('');
  const [isSaving, setSaving] = useState(false);
  const dropDraft = useDraft(`missed check-out ${timesheetId}`, reason, setReason);
  const leave = useLeaveGuard(isPicked || reason.trim() !== '', { onDiscard: dropDraft });

  const isLate = isPastEnd(offTime, scheduledEnd);
  // What lay ahead a minute ago may be over now.
  useNow();
  const problem = offTimeProblem(offTime, checkInTime);
  const endTime = formatEventClock(scheduledEnd, eventTimeZone);

  async function handleSave() {
    const explanation = reason.trim();
    if (isLate && !explanation) {
      showAlert(
        'Reason required',
        `A reason is required when checking out past your scheduled end (${endTime}).`,
      );
      return;
    }
    setSaving(true);
    try {
      await enterOffTime(timesheetId, offTime, explanation);
      changed('shifts');
      void refreshCurrentShift();
      dropDraft();
      leave(() => navigation.replace('MyTimesheets'));
    } catch (error) {
      const { title, message } = explainOffTimeFailure(error);
      showAlert(title, message);
    } finally {
      setSaving(false);
    }
  }

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={<ScreenHeader title="Confirm Check-Out" centered onBack={navigation.goBack} />}
      footer={
        <Button
          kind="stop"
          icon="log-out"
          label="Confirm Check-Out"
          accessibilityLabel="Confirm check-out"
          busy={isSaving}
          disabled={problem !== null}
          onPress={() => void handleSave()}
        />
      }
    >
      <Column background="surface" border radius="md" pad="md" gap="sm">
        <Row gap="sm">
          <Icon name={isLate ? 'alert-circle' : 'time'} color={isLate ? 'alert' : 'textQuiet'} />
          <Text capitals shrink size="label" weight="bold" color={isLate ? 'alert' : 'textQuiet'}>
            {isLate ? 'Late Check-Out' : 'Check-Out'}
          </Text>
        </Row>
        <Text>{`Checked in at ${formatEventClock(checkInTime, eventTimeZone)}`}</Text>
        <Text>{`Scheduled end ${endTime}`}</Text>
      </Column>
      <Column gap="sm">
        <EventTimeRow
          label="Off-Time"
          value={offTime}
          timeZone={eventTimeZone}
          disabled={isSaving}
          onChange={(time) => {
            setOffTime(time);
            setPicked(true);
          }}
        />
        {problem ? (
          <FieldError message={problem} />
        ) : (
          <Text size="note" color="textQuiet">
            When did you actually finish? Defaults to now.
          </Text>
        )}
      </Column>
      <FormField
        label={isLate ? 'Reason *' : 'Reason (optional)'}
        accessibilityLabel="Reason for check-out"
        multiline
        value={reason}
        onChangeText={setReason}
        disabled={isSaving}
        placeholder={
          isLate
            ? 'e.g. Patient handoff ran long, last call at 9:45 PM'
            : 'e.g. Anything you want the reviewer to know'
        }
        helperText={
          isLate
            ? `Required because your off-time is past the scheduled end (${endTime}).`
            : 'Optional context for the reviewer.'
        }
      />
      <Text size="note" color="textQuiet">
        This will close your shift and timesheet. Late check-outs are flagged for reviewer approval — they can
        adjust the recorded times if needed.
      </Text>
    </Screen>
  );
}
