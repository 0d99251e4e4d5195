/*
 * Shows one answer in a sheet that can be dragged: the facts of the shift, the story of the
 * answer, and what can still be done. `ACTIONS` gives the choices for the current state, and a
 * choice is only reported through `onAction`; sending it and closing the sheet is left to the
 * owner. An answer that is no longer waiting gets a line of text in place of the choices.
 */
import { responseOutcome, type ShiftResponse } from '@/api/marketplace/responses';
import { Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { ChoiceRow } from '@/components/lists/ChoiceRow';
import { Fact } from '@/components/marketplace/forms/ShiftForm';
import { DraggableSheet } from '@/components/overlays/DraggableSheet';
import { Section } from '@/components/basics/SectionTitle';
import { formatDay } from '@/lib/time/days';
import { formatEventHours } from '@/lib/time/eventTime';
import { formatDateTime24 } from '@/lib/time/time24';

import { SheetTitle } from '../market/SheetTitle';
import { useSheetStop } from '../market/useSheetStop';
import { ACTIONS, type ResponseAction } from './actions';
import { STATES } from './looks';
import { pauseOf, storyOf } from './story';

/**
 * `row` is null while no answer is open. The sheet holds no state of its own about this, so
 * `onClose` has to make the owner clear the row.
 */
interface ResponseDetailSheetProps {
  row: ShiftResponse | null;
  onClose: () => void;
  onAction: (row: ShiftResponse, action: ResponseAction) => void;
}

/** What has happened with the provider's answer to a shift, and how they can still change it. */
export function ResponseDetailSheet({ row, onClose, onAction }: ResponseDetailSheetProps) {
  // The sheet opens at 72% or higher if 680 points of content need it. On a window 800 high with
  // normal text, 680 is 85%, so it opens at 85%; at 1000 high 68% would do, so it stays at 72%; at
  // 700 high it would need 98% and is held at 92%. The content is drawn from `response`, which the
  // sheet passes in, and not from `row`, which can be null.
  return (
    <DraggableSheet source={row} keyOf={({ id }) => id} stops={useSheetStop(72, 680)} onClose={onClose}>
      {(response) => (
        <>
          <SheetTitle title={response.eventName ?? 'Shift'} subtitle={response.venueName} onClose={onClose} />
          <Facts response={response} />
          <Story response={response} />
          {responseOutcome(response) === 'waiting' ? (
            <Section title="Change your response">
              {ACTIONS[response.state].map(({ key, ...choice }) => (
                <ChoiceRow background="card" key={key} {...choice} onPress={() => onAction(response, key)} />
              ))}
            </Section>
          ) : (
            <Text color="textQuiet" style={{ fontStyle: 'italic' }}>
              {pauseOf(response)
                ? 'Your response counts again if that changes.'
                : "This one's settled — your response is kept for the record."}
            </Text>
          )}
        </>
      )}
    </DraggableSheet>
  );
}

/**
 * Shows the day and, if both ends are known, the hours. The line about openings appears from two
 * on, because `send` changes the whole pool at once and the user should know that before choosing.
 */
function Facts({ response }: { response: ShiftResponse }) {
  const { startDate, endDate, eventTimeZone, state, poolSize } = response;
  const { label, icon, tone } = STATES[state];
  return (
    <Card background="card">
      <Fact
        icon="calendar-outline"
        text={startDate ? formatShiftDay(startDate, eventTimeZone) : 'Date unknown'}
        color="textPrimary"
        isBold
      />
      {startDate && endDate && (
        <Fact
          icon="time-outline"
          text={formatEventHours(startDate, endDate, eventTimeZone, ' (your local time)')}
          color="textPrimary"
          isBold
        />
      )}
      <Fact icon={icon} text={label} color={tone} />
      {poolSize > 1 && (
        <Fact icon="copy-outline" text={`${poolSize} identical openings — changes apply to all of them`} />
      )}
    </Card>
  );
}

/**
 * Draws the entries in the order in which `storyOf` gives them, the oldest first. The text is also
 * the key, so two entries of one story must not read the same. An entry without a known time shows
 * only its text.
 */
function Story({ response }: { response: ShiftResponse }) {
  const textRoom = useTextRoom(130);
  return (
    <Section title="What happened">
      {storyOf(response).map(({ icon, text, at }) => (
        <Row key={text} wrap gap="sm" align="start">
          <Icon name={icon} color="textQuiet" />
          <Text style={textRoom}>{text}</Text>
          {at && (
            <Text size="label" color="textQuiet">
              {formatDateTime24(at)}
            </Text>
          )}
        </Row>
      ))}
    </Section>
  );
}

/** Saturday, June 14 */
function formatShiftDay(start: string, zone: string | null): string {
  // The second argument is a sample of the wanted format and not a date that is shown.
  return formatDay(start, 'Monday, January 5', zone);
}
