/*
 * Gives a last look at the event before it is created: a summary, and for a linked project one
 * switchable card per suggested shift. It keeps no state of its own, so a tap hands a new list to
 * the parent, which must pass it back in the draft for the switch to move. The long-shift note
 * gets its times from the same function that builds the shifts on saving, so both rest on the same
 * start and end. While the event is being created, the cards are disabled and the button is busy.
 */
import type { ShiftSuggestion } from '@/api/scheduling/events/bookedProjects';
import { formatPickedRange, formatSuggestionTimeLabel } from '@/api/scheduling/events/eventDates';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconText } from '@/components/basics/IconText';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { SwitchTrack } from '@/components/fields/Switch';
import { Columns } from '@/components/screen/Columns';
import { SectionCard } from '@/components/screen/SectionCard';
import { StepPanel } from '@/components/steps/StepPanel';
import { shortZoneNameAt } from '@/lib/time/zoneTime';
import { Remark } from '@/components/states/Remark';

import { formatDayWithYear } from '../eventFields/EventTimeTile';
import { LongShiftNote } from '../eventFields/LongShiftNote';
import { type EventDates, instantsOf } from '../eventFields/useEventDates';

import { timesOf } from './useCreateEvent';
import type { EventDraft } from './useEventDraft';

interface ReviewCreateStepProps {
  draft: EventDraft;
  division: string;
  /**
   * Picked days and clock times. They become instants only together with the time zone of the
   * place.
   */
  dates: EventDates;
  /**
   * Receives the whole list in its old order, with the tapped suggestion replaced by a changed
   * copy.
   */
  onShiftSuggestionsChange: (suggestions: ShiftSuggestion[]) => void;
  isCreating: boolean;
  onCreate: () => void;
}

/** Shows all that was entered, and lets the user choose which of the project's shifts to create with the event. */
export function ReviewCreateStep({
  draft,
  division,
  dates,
  onShiftSuggestionsChange,
  isCreating,
  onCreate,
}: ReviewCreateStepProps) {
  const { linkedProject, shiftSuggestions, place } = draft;
  // The section hangs on the link, not on the number of suggestions: a project without any still
  // gets the title and a text that says why. A tap finds its suggestion by object identity, so two
  // suggestions with equal content still switch separately. Toggling keeps order and length, which
  // lets the index serve as key.
  return (
    <StepPanel>
      <Summary draft={draft} division={division} dates={dates} />
      {linkedProject && (
        <Column gap={12}>
          <Column gap="xs">
            <SectionTitle title="Suggested Shifts" />
            <Text color="textSecondary">
              {shiftSuggestions.length > 0
                ? 'Based on project service requirements'
                : "No provider shifts to suggest from this project's services. Ambulance, coverage, and other non-provider line items are scheduled separately."}
            </Text>
          </Column>
          <Columns gapY={12}>
            {shiftSuggestions.map((suggestion, index) => (
              <SuggestionCard
                key={index}
                suggestion={suggestion}
                times={timesOf(suggestion, instantsOf(dates, place.timeZone), place.timeZone)}
                timeZone={place.timeZone}
                disabled={isCreating}
                onPress={() =>
                  onShiftSuggestionsChange(
                    shiftSuggestions.map((other) =>
                      other === suggestion ? { ...other, selected: !other.selected } : other,
                    ),
                  )
                }
              />
            ))}
          </Columns>
        </Column>
      )}
      <Button label="Create Event" busy={isCreating} onPress={onCreate} />
    </StepPanel>
  );
}

/**
 * Venue, state and notes appear only if filled in, while the division and the remark about the
 * link are there in every case. Notes made up of spaces count as empty.
 */
function Summary({ draft, division, dates }: Pick<ReviewCreateStepProps, 'draft' | 'division' | 'dates'>) {
  const { eventName, place, notes, linkedProject } = draft;
  // Both days are written even if they are equal.
  const days = [dates.startDate, dates.endDate].map(formatDayWithYear).join(' – ');
  // The name is asked for at the start of the event, since a zone can have different short names
  // in winter and summer. Without a zone the value is falsy, and the filter below drops it
  // together with its space.
  const clocks =
    place.timeZone && shortZoneNameAt(instantsOf(dates, place.timeZone).startDate, place.timeZone);
  const times = [formatPickedRange(dates.startTime, dates.endTime), clocks].filter(Boolean).join(' ');
  return (
    <SectionCard title={eventName} gap="md">
      <Column gap="sm">
        <Text>{days}</Text>
        <Text>{times}</Text>
        {place.venueName !== '' && <IconText icon="location-outline">{place.venueName}</IconText>}
        <Text color="textSecondary">{`Division: ${division}`}</Text>
        {place.state !== '' && <Text color="textSecondary">{`State: ${place.state}`}</Text>}
        {notes.trim() !== '' && <Text color="textSecondary">{`Notes: ${notes}`}</Text>}
        {linkedProject ? (
          <Remark isStrong icon="link" color="success">
            {`Linked to ${linkedProject.name}`}
          </Remark>
        ) : (
          <Remark isStrong icon="warning-outline" color="alert">
            Not linked to project
          </Remark>
        )}
      </Column>
    </SectionCard>
  );
}

interface SuggestionCardProps {
  suggestion: ShiftSuggestion;
  /** When the suggested shifts start and end. */
  times: ReturnType<typeof timesOf>;
  /**
   * Null if the place has no known zone.
   */
  timeZone: string | null;
  disabled: boolean;
  onPress: () => void;
}

/**
 * The whole card is the switch for assistive technology, and SwitchTrack merely draws its state. A
 * disabledOpacity of 1 keeps the cards from fading while the event is created.
 */
function SuggestionCard({ suggestion, times, timeZone, disabled, onPress }: SuggestionCardProps) {
  // A shift type equal to the service name is not repeated: a quantity of 3 with EMT for both
  // shows just "3x EMT".
  const { quantity, serviceName, shiftType, selected } = suggestion;
  // Tells the booked time and is left out if there is none. The long-shift note works from the
  // resolved times instead, so a suggestion without booked times can still be flagged when it
  // takes on the length of a long event.
  const booked = formatSuggestionTimeLabel(suggestion, timeZone);
  return (
    <TouchableCard
      accessibilityRole="switch"
      aria-checked={selected}
      disabled={disabled}
      disabledOpacity={1}
      onPress={onPress}
      style={{ flexGrow: 1 }}
    >
      <Row gap={12}>
        <Column fill gap={2}>
          <Text size="action" weight="semiBold">{`${quantity}x ${serviceName}`}</Text>
          {shiftType !== serviceName && <Text color="textSecondary">{shiftType}</Text>}
          {booked && (
            <Text size="note" color="textQuiet">
              {booked}
            </Text>
          )}
          <LongShiftNote {...times} zone={timeZone} />
        </Column>
        <SwitchTrack on={selected} />
      </Row>
    </TouchableCard>
  );
}
