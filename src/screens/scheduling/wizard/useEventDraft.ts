/*
 * Holds the wizard's fields and lays the linked project beneath them. What the user entered stays
 * apart from the draft that is shown: gaps are filled from the project on each render without
 * being stored, so they follow when another project is linked. Linking also replaces the shift
 * suggestions and passes on the window of the booked days.
 */
import {
  generateShiftSuggestions,
  type BookedDay,
  type ProjectSummary,
  type ShiftSuggestion,
} from '@/api/scheduling/events/bookedProjects';
import {
  parseSuggestionDate,
  parseSuggestionRange,
  parseSuggestionTime,
} from '@/api/scheduling/events/eventDates';
import { getStateByNameOrAbbr, isStatesCacheReady } from '@/api/usStates';
import { venueTimeZone } from '@/api/venues/directory';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';

import { NO_PLACE, type EventPlace } from '../eventFields/eventPlace';
import type { EventDates } from '../eventFields/useEventDates';
import { useEventEntry } from '../eventFields/useEventEntry';
import { nextHour } from '../events/quickTimes';

/** What the wizard knows of the new event. */
export interface EventDraft {
  linkedProject: ProjectSummary | null;
  /** The days that the project's client has booked. */
  projectDates: BookedDay[];
  eventName: string;
  place: EventPlace;
  notes: string;
  shiftSuggestions: ShiftSuggestion[];
}

const EMPTY: EventDraft = {
  linkedProject: null,
  projectDates: [],
  eventName: '',
  place: NO_PLACE,
  notes: '',
  shiftSuggestions: [],
};

/** The new event. Empty fields show the values of the linked project, even after another project was linked. */
export function useEventDraft(onRestored: () => void) {
  const { entered, change, dates, pick, lay, entry } = useEventEntry(EMPTY, nextHour);
  const [written, restore] = entry;
  const { userProfile } = useAuth();
  const { linkedProject: project, place } = entered;
  // Undefined data means that no answer has come, and the zone kept with the place is used. Null
  // is an answer and replaces it.
  const zone = useLoaded(place.venueId ? venueTimeZone(place.venueId) : null);

  // A project fills in the venue's name but not its id. As the zone is looked up by id, linking
  // alone brings no time zone.
  const draft: EventDraft = {
    ...entered,
    eventName: entered.eventName.trim() ? entered.eventName : (project?.name ?? ''),
    place: {
      venueId: place.venueId,
      venueName: place.venueName || (project?.venueName ?? ''),
      timeZone: zone.data === undefined ? place.timeZone : zone.data,
      state: place.state || abbreviated(project?.state ?? ''),
    },
  };

  return {
    entry: [
      written,
      (kept: typeof written) => {
        // The fields are put back before the caller hears of it.
        restore(kept);
        onRestored();
      },
    ] as const,
    draft,
    division: userProfile?.homeDivision || 'Halvoric',
    dates,
    pickDate: pick,
    update: change,
    // Null undoes the link. The days then default to none, so the suggestions are generated anew
    // from an empty list and the window has nothing to set.
    linkProject(linkedProject: ProjectSummary | null, projectDates: BookedDay[] = []) {
      change({ linkedProject, projectDates, shiftSuggestions: generateShiftSuggestions(projectDates) });
      lay(bookedWindow(projectDates));
    },
  };
}

/**
 * Gives the text back unchanged while the states are not cached, or if it matches none.
 */
function abbreviated(state: string): string {
  return (state && isStatesCacheReady() && getStateByNameOrAbbr(state)?.abbreviation) || state;
}

/** From the first booked day to the last, as far as their texts can be read. A night shift ends on the day after. */
export function bookedWindow(days: BookedDay[]): Partial<EventDates> {
  // Taken by position, so the days must come in order.
  const [first, last] = [days[0], days.at(-1)];
  if (!first || !last) return {};
  const startTime = parseSuggestionTime(first.startTime ?? '', first.date);
  // A last day without an end time borrows the times of the first day but keeps its own date.
  // After a first day from 19:00 to 03:00, a last day of June 2 ends on June 3 at 03:00.
  const { end } = parseSuggestionRange({ ...(last.endTime ? last : first), date: last.date });
  const startDate = parseSuggestionDate(first.date);
  // The parsed end carries its day as well, which moves the end day on after a night shift.
  const endDate = end ?? parseSuggestionDate(last.date);
  // What could not be read gets no key at all, rather than an undefined value.
  return {
    ...(startDate && { startDate }),
    ...(startTime && { startTime }),
    ...(endDate && { endDate }),
    ...(end && { endTime: end }),
  };
}
