import { useState } from 'react';

import {
  explainOffTimeFailure,
  findMissingWrapUp,
  isPastEnd,
  offTimeProblem,
} from '@/api/timesheets/missedCheckOut';
import { enterOffTime } from '@/api/timesheets/offTime';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { FieldError } from '@/components/fields/FieldFrame';
import { FormField } from '@/components/fields/FormField';
import { useSave } from '@/components/forms/useSave';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EventTimeRow } from '@/components/editors/EventTimeRow';
import { formatEventClock } from '@/lib/time/eventTime';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useMayLeave } from '@/contexts/shifts/useMayLeave';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';
import { changed } from '@/services/data/reads';
import { serverTime } from '@/services/serverClock';

import type { ShiftRoutes } from '../routes';

interface Entered {
  /** An ISO text. Until the user enters something, it is null and the form shows the time at which it was opened. */
  offTime: string | null;
  reason: string;
}

/** How often the form checks whether an off-time that was still ahead has come. */
const CLOCK_MS = 1_000;

/** The form in which a provider says afterwards when they finished. It ends the shift and its timesheet. */
export function MissedCheckOutScreen({
  route: { params },
  navigation,
}: ScreenProps<ShiftRoutes, 'MissedCheckOut'>) {
  const { timesheetId, scheduledEnd, checkInTime, eventTimeZone } = params;
  const { refreshCurrentShift } = useShift();
  const mayLeave = useMayLeave();
  const [openedAt] = useState(() => new Date(serverTime()));
  const [entered, setEntered] = useState<Entered>({ offTime: null, reason: '' });
  const { reason } = entered;
  const offTime = entered.offTime ? new Date(entered.offTime) : openedAt;
  // The first change also keeps the shown time, so that it is still the same if the draft is opened the next day.
  const change = (changes: Partial<Entered>) =>
    setEntered((held) => ({ ...held, offTime: held.offTime ?? openedAt.toISOString(), ...changes }));
  const { save, isSending } = useSave(
    async () => {
      await enterOffTime(timesheetId, offTime, reason.trim());
      changed('shifts');
      void refreshCurrentShift();
      return findMissingWrapUp({ timesheetId });
    },
    {
      check: async () => (await mayLeave({ timesheetId })) || null,
      entry: [entered, setEntered],
      draftKey: `off-time of ${timesheetId}`,
      explain: explainOffTimeFailure,
      // The wrap-up comes last, since it waits for colleagues' open charts, and the hours must not.
      then: (wrapUp) =>
        wrapUp ? navigation.replace('ShiftWrapUp', wrapUp) : navigation.replace('MyTimesheets'),
    },
  );

  const isLate = isPastEnd(offTime, scheduledEnd);
  const problem = offTimeProblem(offTime, checkInTime, useServerNow(true, CLOCK_MS));
  const endTime = formatEventClock(scheduledEnd, eventTimeZone);

  function handleSave() {
    if (!isLate || reason.trim()) return void save();
    showAlert(
      'Reason required',
      `A reason is required when checking out past your scheduled end (${endTime}).`,
    );
  }

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={<ScreenHeader title="Confirm Check-Out" onBack={navigation.goBack} />}
      footer={
        <Button
          kind="stop"
          icon="log-out"
          label="Confirm Check-Out"
          accessibilityLabel="Confirm check-out"
          busy={isSending}
          disabled={problem !== null}
          onPress={handleSave}
        />
      }
    >
      <Card>
        <Row gap="sm">
          <Icon name={isLate ? 'alert-circle' : 'time'} color={isLate ? 'alert' : 'textQuiet'} />
          <Text capitals shrink size="label" weight="bold" color={isLate ? 'alert' : 'textQuiet'}>
            {isLate ? 'Late Check-Out' : 'Check-Out'}
          </Text>
        </Row>
        <Text>{`Checked in at ${formatEventClock(checkInTime, eventTimeZone)}`}</Text>
        <Text>{`Scheduled end ${endTime}`}</Text>
      </Card>
      <Column gap="sm">
        <EventTimeRow
          label="Off-Time"
          value={offTime}
          timeZone={eventTimeZone}
          disabled={isSending}
          onChange={(time) => change({ offTime: time.toISOString() })}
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
        onChangeText={(text) => change({ reason: text })}
        disabled={isSending}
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
