/*
 * Lets the user pick an event's start and end, below the days that a linked project suggests. The
 * step keeps no state: the tiles show `dates` and report picks straight to the caller. If the
 * place has a time zone, a note about the clocks is drawn for the start.
 */
import type { BookedDay } from '@/api/scheduling/events/bookedProjects';
import {
  formatPickedRange,
  parseSuggestionDate,
  parseSuggestionTime,
} from '@/api/scheduling/events/eventDates';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Columns } from '@/components/screen/Columns';
import { SectionCard } from '@/components/screen/SectionCard';
import { StepPanel } from '@/components/steps/StepPanel';
import { formatDayLocally } from '@/lib/time/days';
import { spacing } from '@/theme/tokens';

import { ClocksNote } from '../eventFields/ClocksNote';
import { EventTimeTiles } from '../eventFields/EventTimeTiles';
import { type EventDates, instantsOf } from '../eventFields/useEventDates';

import type { EventDraft } from './useEventDraft';

interface DateTimeStepProps {
  draft: EventDraft;
  /**
   * These become instants only together with the place's time zone, through instantsOf.
   */
  dates: EventDates;
  onPick: (name: keyof EventDates, picked: Date) => void;
}

/**
 * `times` collects all props but the draft, so `dates` and `onPick` reach both tiles. A prop added
 * to this step would reach them too.
 */
export function DateTimeStep({ draft: { projectDates, place }, ...times }: DateTimeStepProps) {
  // The suggested days are plain text and can't be tapped. The index serves as their key, since
  // two days could read the same.
  return (
    <StepPanel>
      {projectDates.length > 0 && (
        <SectionCard title="Suggested from project" gap="md">
          <Column gap="xs">
            {projectDates.map((day, index) => (
              <Text key={index}>{formatProjectDateRange(day)}</Text>
            ))}
          </Column>
        </SectionCard>
      )}
      <Column gap="sm">
        <Columns width="text" most={2} gapY={spacing.sm}>
          <EventTimeTiles
            of="start"
            labels={['Start Date', 'Start Time']}
            pickerTitles={['Select Start Date', 'Select Start Time']}
            {...times}
          />
          <EventTimeTiles
            of="end"
            labels={['End Date', 'End Time']}
            pickerTitles={['Select End Date', 'Select End Time']}
            {...times}
          />
        </Columns>
        {place.timeZone && (
          <ClocksNote zone={place.timeZone} at={instantsOf(times.dates, place.timeZone).startDate} />
        )}
      </Column>
    </StepPanel>
  );
}

/** Such as "Sat, Jul 4 • 19:00 – 03:00". */
export function formatProjectDateRange({ date, startTime, endTime }: BookedDay): string {
  // 'Mon, Jan 5' is a sample that names the format, not a date.
  const day = formatDayLocally(parseSuggestionDate(date) ?? '', 'Mon, Jan 5');
  const start = parseSuggestionTime(startTime ?? '', date);
  const end = parseSuggestionTime(endTime ?? '', date);
  // The times are shown only if both could be parsed: with a start alone, the line is just "Sat,
  // Jul 4". With both times but no day, it is the range alone, and with nothing at all it is
  // "Date".
  return [day, start && end && formatPickedRange(start, end)].filter(Boolean).join(' • ') || 'Date';
}
