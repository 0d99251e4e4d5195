import { confirmShiftRollover, endOfRollover } from '@/api/shifts/rollovers';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { useSending } from '@/components/forms/useSending';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useOneShift } from '@/contexts/shifts/useOneShift';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatTime24, formatTime24WithTz } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import { getRequiredLocation } from '@/services/location/requiredLocation';
import { serverTime } from '@/services/serverClock';
import { colors } from '@/theme/tokens';

import type { ShiftRoutes } from '../routes';
import { explainRefusal } from './explainRefusal';
import { QuestionOver } from './QuestionOver';

type Props = ScreenProps<ShiftRoutes, 'ShiftRolloverConfirm'>;

/** Asks a provider whose shift was followed directly by another one whether they are at the new shift. */
export function ShiftRolloverConfirmScreen({ route: { params }, navigation }: Props) {
  const { rolloverId } = params;
  const { refreshCurrentShift } = useShift();
  const { venueName, prevEnd, nextStart, timeZone, isOver } = useRollover(params);
  const at = (time: string) => time && ` at ${formatTime24(time, timeZone)}`;
  const { run, isSending: isConfirming } = useSending();
  const { data: end } = useLoaded(endOfRollover(rolloverId));
  const leave = ifStillHere(navigation, navigation.goBack);

  async function confirm() {
    // If the shift is over, the provider's position no longer tells whether they were there.
    const fix = isOver ? null : await getRequiredLocation('confirm you are on-site for your next shift');
    await confirmShiftRollover(rolloverId, fix?.latitude ?? null, fix?.longitude ?? null);
    void refreshCurrentShift();
  }

  const handleConfirm = () =>
    run(confirm, {
      failureTitle: 'Could not confirm',
      explain: (error) => ({ message: explainRefusal(error) }),
      // The question comes again later, so a bad connection must not keep the provider on this screen.
      tell: (title, message) =>
        showAlert(title, message, [{ text: 'Not now', style: 'cancel', onPress: leave }, { text: 'OK' }]),
      then: leave,
    });

  if (end && !isConfirming) return <QuestionOver end={end} onClose={navigation.goBack} />;

  return (
    <Screen maxWidth={FRAME_WIDTHS.narrow}>
      <Column center gap="lg" style={{ flexGrow: 1 }}>
        <IconDisc icon="time" color={colors.alert} />
        <Column gap="sm">
          <Text size="headline" weight="bold" align="center" heading={1}>
            Your next shift started
          </Text>
          <Text size="action" color="textSecondary" align="center">
            {`Your shift ended${at(prevEnd)} and your next shift${venueName && ` at ${venueName}`} started${at(nextStart)}. ${isOver ? 'That shift has ended too. Were you there?' : "Confirm you're still on-site."}`}
          </Text>
        </Column>
        <Card style={{ width: '100%' }}>
          <Recorded what="Clock-out" time={prevEnd} timeZone={timeZone} />
          <Recorded what="Clock-in" time={nextStart} timeZone={timeZone} />
        </Card>
      </Column>
      <Button
        kind="go"
        icon="checkmark"
        label={isOver ? 'I was there' : "Confirm I'm on-site"}
        busy={isConfirming}
        onPress={() => void handleConfirm()}
      />
      <Button
        kind="secondary"
        label="Not me / Wrong shift"
        accessibilityLabel="Not me, wrong shift"
        disabled={isConfirming}
        onPress={() => navigation.navigate('ShiftRolloverRejectReason', { rolloverId, prevEnd, timeZone })}
      />
      {isOver ? null : (
        <Text size="note" color="textQuiet" align="center">
          Confirming records your current location for shift verification.
        </Text>
      )}
    </Screen>
  );
}

/** What the question mentions, from the notification, and from the shift where the notification lacks it. */
function useRollover({ nextShiftId, ...told }: Props['route']['params']) {
  const { shift } = useOneShift(nextShiftId);
  return {
    venueName: told.venueName || shift?.venueName || shift?.eventName || '',
    prevEnd: instant(told.prevEnd || shift?.startDate),
    nextStart: instant(told.nextStart || shift?.startDate),
    timeZone: shift?.timeZone,
    isOver: Date.parse(shift?.endDate ?? '') <= serverTime(),
  };
}

/** The given ISO text, or an empty text if it isn't a time. */
function instant(text: string | undefined): string {
  return Number.isNaN(Date.parse(text ?? '')) ? '' : text!;
}

interface RecordedProps {
  what: string;
  time: string;
  /** The event's time zone. */
  timeZone: string | null | undefined;
}

function Recorded({ what, time, timeZone }: RecordedProps) {
  return (
    <Row wrap>
      <Text color="textSecondary">{`${what} recorded: `}</Text>
      <Text weight="bold">{time ? formatTime24WithTz(time, timeZone) : '—'}</Text>
    </Row>
  );
}
