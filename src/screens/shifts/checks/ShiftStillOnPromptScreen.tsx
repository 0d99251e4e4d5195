import type { Shift } from '@/api/shifts/shift';
import { missedCheckOutOf } from '@/api/timesheets/missedCheckOut';
import { extendShift, resolveShiftTimesheet } from '@/api/timesheets/offTime';
import { getTimesheetSummaries } from '@/api/timesheets/summary';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { useSending } from '@/components/forms/useSending';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { Notice } from '@/components/states/Notice';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useOneShift } from '@/contexts/shifts/useOneShift';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatTime24WithTz } from '@/lib/time/time24';
import { getRequiredLocation } from '@/services/location/requiredLocation';
import { serverNow } from '@/services/serverClock';

import type { ShiftRoutes } from '../routes';

/** Asks a provider who is still checked in after their shift's end whether they are still working. */
export function ShiftStillOnPromptScreen({
  route: { params },
  navigation,
}: ScreenProps<ShiftRoutes, 'ShiftStillOnPrompt'>) {
  const { shiftId } = params;
  const { updateShift } = useShift();
  const { shift } = useOneShift(shiftId);
  const eventName = params.eventName || shift?.eventName;
  const scheduledEnd = params.scheduledEnd || shift?.endDate;
  const extending = useSending();
  const leaving = useSending();

  async function extend() {
    const fix = await getRequiredLocation('confirm you are still on shift');
    if (!fix) return false;
    await extendShift(shiftId, fix);
    updateShift(shiftId, { lastExtendedAt: serverNow() });
    return true;
  }
  const handleExtend = () =>
    extending.run(extend, {
      failureTitle: 'Could not confirm',
      success: () => ['Got it', "We'll check back in 30 minutes. Tap Check Out when you're done."],
      then: ifStillHere(navigation, navigation.goBack),
    });
  const handleCheckOut = () =>
    leaving.run(() => checkOutOf(shiftId, shift, scheduledEnd), {
      failureTitle: 'Check-out unavailable',
      then: ifStillHere(navigation, (checkOut) => navigation.replace('MissedCheckOut', checkOut)),
    });

  const header = <ScreenHeader rightIcon="close" rightLabel="Dismiss" onRightPress={navigation.goBack} />;
  // The provider may have checked out since the reminder came.
  if (shift?.clockOutTime) {
    return (
      <Screen maxWidth={FRAME_WIDTHS.narrow} header={header}>
        <Notice
          icon="checkmark-circle-outline"
          title="You've checked out"
          message={`Your check-out was recorded${endedAt(shift.clockOutTime, shift.timeZone)}.`}
        />
      </Screen>
    );
  }
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={header}
      footer={
        <>
          <Button
            kind="go"
            icon="checkmark"
            label="Yes, still on shift"
            busy={extending.isSending}
            disabled={leaving.isSending}
            onPress={() => void handleExtend()}
          />
          <Button
            kind="stop"
            icon="log-out"
            label="Check Out Now"
            accessibilityLabel="Check out now"
            busy={leaving.isSending}
            disabled={extending.isSending}
            onPress={() => void handleCheckOut()}
          />
        </>
      }
    >
      <Column center gap="lg" style={{ flexGrow: 1 }}>
        <IconDisc icon="time" color="alert" />
        <Column gap="sm">
          <Text size="hero" weight="bold" align="center" heading={1}>
            Still on shift?
          </Text>
          <Text size="action" color="textSecondary" align="center">
            {`Your shift${eventName ? ` at ${eventName}` : ''} ended${endedAt(scheduledEnd, shift?.timeZone)}. Confirm you're still working, or check out now.`}
          </Text>
          <Text size="note" color="textQuiet" align="center">
            {
              "Confirming records your current location. We'll check back in if you're still on shift in 30 minutes."
            }
          </Text>
        </Column>
      </Column>
    </Screen>
  );
}

function endedAt(end: string | undefined, timeZone: string | null | undefined): string {
  if (Number.isNaN(Date.parse(end ?? ''))) return '';
  return ` at ${formatTime24WithTz(end!, timeZone)}`;
}

/** What the form for a missed check-out needs. If the shift can't be read, its timesheet still tells when the work began. */
async function checkOutOf(shiftId: string, shift: Shift | null, scheduledEnd = serverNow()) {
  if (shift) return missedCheckOutOf(shift);
  const timesheetId = await resolveShiftTimesheet(shiftId);
  const timesheet = (await getTimesheetSummaries([timesheetId])).get(timesheetId);
  if (!timesheet) throw new Error('The hours of this shift could not be read. Please try again.');
  return { timesheetId, scheduledEnd, checkInTime: timesheet.clockInTime, eventTimeZone: null };
}
