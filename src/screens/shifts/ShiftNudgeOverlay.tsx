/*
 * Covers the app while there is a reminder, and lets the provider either extend the shift or check
 * out at an earlier time. The overlay switches between the two parts and remembers a refused
 * extension, which widens the times that the check-out accepts. Both parts send to the server
 * first and clear the reminder in the shared context afterwards; that is what removes the cover.
 * During a check-out the reminder is also held, so that a half-finished one can be tried again.
 */
import { useState } from 'react';

import { formatElapsed, latestFinish, possibleFinish, type ShiftNudge } from '@/api/shifts/nudges';
import { findMissingWrapUp } from '@/api/timesheets/missedCheckOut';
import { awaitsOffTime, checkOutWithBackdatedTime, extendShift } from '@/api/timesheets/offTime';
import { Badge } from '@/components/basics/Badge';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { useSending } from '@/components/forms/useSending';
import { FullCover } from '@/components/overlays/FullCover';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { EventTimeRow } from '@/components/editors/EventTimeRow';
import { formatEventClock, formatEventTime } from '@/lib/time/eventTime';
import { Text } from '@/components/basics/Text';
import { useShiftNudge } from '@/contexts/shifts/ShiftNudgeProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useMayLeave } from '@/contexts/shifts/useMayLeave';
import { formatDateTime24Full, formatDateTime24WithTz } from '@/lib/time/time24';
import { useServerNow } from '@/contexts/data/useServerNow';
import { showAlert } from '@/services/alert';
import { navigationRef } from '@/services/navigation';
import { getRequiredLocation } from '@/services/location/requiredLocation';
import { serverTime } from '@/services/serverClock';
import { isUnanswered } from '@/services/unsent/lostAnswer';
import { spacing } from '@/theme/tokens';

const A_DAY_MS = 24 * 60 * 60 * 1000;

/** Covers the app to ask a provider who is still checked in after their shift's end whether they are still working. */
export function ShiftNudgeOverlay() {
  const { nudge } = useShiftNudge();
  const [isCheckingOut, setCheckingOut] = useState(false);
  // Keeps the refused reminder itself and not a flag. It is compared by identity, so the refusal
  // stops counting as soon as the context supplies another reminder.
  const [refused, setRefused] = useState<ShiftNudge | null>(null);
  // Stands below the hooks, because React needs the same hooks to run on every render.
  if (!nudge) return null;
  return (
    <FullCover>
      <Screen maxWidth={FRAME_WIDTHS.narrow}>
        <Column justify="center" gap="xl" style={{ flexGrow: 1 }}>
          <Reminder nudge={nudge} />
          {isCheckingOut ? (
            <CheckOut nudge={nudge} mustEnd={refused === nudge} onBack={() => setCheckingOut(false)} />
          ) : (
            <Choice
              nudge={nudge}
              onRefused={() => setRefused(nudge)}
              onCheckOut={() => setCheckingOut(true)}
            />
          )}
        </Column>
      </Screen>
    </FullCover>
  );
}

interface PartProps {
  nudge: ShiftNudge;
}

function Reminder({ nudge: { shiftEndIso, eventName, eventTimeZone } }: PartProps) {
  const elapsed = formatElapsed(new Date(shiftEndIso), useServerNow());
  const endTime = formatEventClock(shiftEndIso, eventTimeZone);
  return (
    <Column align="center" gap="md">
      <Icon name="alarm-outline" size={56} color="alert" />
      <Text size="hero" weight="bold" color="textHeading" align="center" heading={1}>
        You&apos;re Still Clocked In
      </Text>
      <Text color="textSecondary" align="center">
        Your shift at <Text weight="semiBold">{eventName}</Text> ended at{' '}
        <Text weight="semiBold">{endTime}</Text>.
      </Text>
      {elapsed ? <Badge label={elapsed} tone="warning" /> : null}
    </Column>
  );
}

interface ChoiceProps extends PartProps {
  /** The provider can't go on with this shift, for example because their next one has begun. */
  onRefused: () => void;
  onCheckOut: () => void;
}

function Choice({ nudge, onRefused, onCheckOut }: ChoiceProps) {
  const { clearNudge } = useShiftNudge();
  const { run, isSending: isBusy } = useSending();

  // Resolves to true once the shift is extended and to false if there was no position to send.
  // Failures are thrown on, so that `run` can report them.
  async function workOn() {
    const fix = await getRequiredLocation('confirm you are still on shift');
    if (!fix) {
      showAlert('Location Required', 'Location access is needed to confirm you are still on shift.');
      return false;
    }
    try {
      await extendShift(nudge.shiftBubbleId, fix);
    } catch (failure) {
      // Without an answer it is unknown whether the server extended the shift, so this doesn't
      // count as a refusal. An answered failure does, and lets the provider enter a finish up to
      // the present.
      if (!isUnanswered(failure)) onRefused();
      throw failure;
    }
    // Comes after the server has agreed. Clearing earlier would take the question away even if the
    // extension failed.
    clearNudge();
    return true;
  }

  return (
    <Column gap="sm">
      <Button
        icon="checkmark-circle-outline"
        label="I'm Still Working"
        busy={isBusy}
        onPress={() =>
          void run(workOn, {
            failureTitle: 'Error',
            failureMessage: 'Could not extend shift.',
            success: () => [
              "You're still on the clock",
              'Got it. When you finish, tap Check Out on your shift card and pick the time you actually wrapped up.',
            ],
          })
        }
      />
      <Button
        kind="secondary"
        icon="log-out-outline"
        label="Check Out"
        disabled={isBusy}
        onPress={onCheckOut}
      />
    </Column>
  );
}

interface CheckOutProps extends PartProps {
  /** Whether the provider can't go on with this shift. They may then enter any finish, also one after the reminder. */
  mustEnd: boolean;
  onBack: () => void;
}

function CheckOut({ nudge, mustEnd, onBack }: CheckOutProps) {
  const { clearNudge, holdNudge } = useShiftNudge();
  const mayLeave = useMayLeave();
  const { shiftAtWork, isLoadingShift } = useShift();
  const { run, isSending } = useSending();
  // While the shift is loading, the app can't tell yet whether the provider's unit is on a call.
  const isBusy = isSending || (!shiftAtWork && isLoadingShift);
  // Null until a time is picked. The reminder is stored with the time, so that the two can be
  // matched on later renders.
  const [chosen, setChosen] = useState<{ time: Date; nudge: ShiftNudge } | null>(null);
  // A time that was chosen for an earlier reminder doesn't count any more.
  const finish = chosen?.nudge === nudge ? chosen.time : new Date(nudge.shiftEndIso);
  const now = useServerNow();
  // After a refusal the limit moves along with the server's time. For a shift that ended at 12:00
  // with a reminder at 12:30, a finish at 14:00 is possible only then.
  const latest = mustEnd ? new Date(now) : latestFinish(nudge);

  async function checkOut() {
    // Comes before the hold and the request, so a provider who decides to stay leaves everything
    // unchanged.
    if (!(await mayLeave())) return false;
    // Must precede the request. The check-out takes several steps, and after the first the shift
    // can already look ended while its hours are open; the hold keeps this form up for a second
    // try. A failure doesn't release it.
    holdNudge(true);
    try {
      await checkOutWithBackdatedTime(nudge.shiftBubbleId, finish);
    } catch (failure) {
      // The reminder ends if a reviewer has ended the hours meanwhile, or a scheduler has undone the check-in.
      if (!(await awaitsOffTime(nudge.shiftBubbleId))) clearNudge();
      throw failure;
    }
    // Awaited while the overlay still covers the app, so it is known whether a wrap-up has to
    // follow before the cover goes.
    const wrapUp = await findMissingWrapUp({ shiftId: nudge.shiftBubbleId });
    clearNudge();
    // The overlay isn't a screen with its own `navigation`, so it uses the shared ref, which can
    // navigate only once its container is ready.
    if (wrapUp && navigationRef.isReady()) navigationRef.navigate('ShiftWrapUp', wrapUp);
    return true;
  }

  return (
    <Column gap="sm">
      <EventTimeRow
        label="When did you finish?"
        value={finish}
        timeZone={nudge.eventTimeZone}
        earliest={nudge.clockInIso ? new Date(nudge.clockInIso) : undefined}
        latest={latest}
        onChange={(time) => setChosen({ time: possibleFinish(nudge, time, latest), nudge })}
      />
      {mustEnd ? null : (
        <Text size="label" color="textSecondary" style={{ marginBottom: spacing.sm }}>
          {hintFor(nudge)}
        </Text>
      )}
      <Button
        label={`Confirm Check Out at ${formatEventTime(finish, nudge.eventTimeZone)}`}
        busy={isBusy}
        onPress={() =>
          void run(checkOut, { failureTitle: 'Check-Out Failed', failureMessage: 'Could not check out.' })
        }
      />
      <Button
        kind="plain"
        label="← Go back"
        disabled={isSending}
        onPress={() => {
          // `Choice` never touches the hold, so it has to be released here. The button is blocked
          // only while sending, which lets the provider go back even if the shift is still
          // loading.
          holdNudge(false);
          onBack();
        }}
      />
    </Column>
  );
}

/**
 * Explains the limit that applies as long as no extension was refused. Without an event time zone
 * the time is marked "(Local)", so it isn't taken for the event's own.
 */
function hintFor(nudge: ShiftNudge): string {
  const latest = latestFinish(nudge);
  const shown = nudge.eventTimeZone
    ? formatDateTime24WithTz(latest, nudge.eventTimeZone)
    : `${formatDateTime24Full(latest)} (Local)`;
  // Measured by the server's clock, so a wrong clock on the phone doesn't matter. An end 25 hours
  // ago adds the advice; exactly 24 hours doesn't yet.
  const isLongOver = serverTime() - Date.parse(nudge.shiftEndIso) > A_DAY_MS;
  const advice = isLongOver ? ' Pick a time near your scheduled end.' : '';
  const limit = `You can only roll back from ${shown} — we can't record a later checkout once the reminder has fired.`;
  return `${limit}${advice} Worked longer? Go back and tap “I'm Still Working”, then check out on your shift card.`;
}
