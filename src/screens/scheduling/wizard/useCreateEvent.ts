/*
 * Turns the wizard's draft into a saved event with its shifts. The required fields are tested
 * first; then the check builds the shifts and settles the event's window, and the resulting plan
 * goes to createEvent. If shifts lie outside the event, the user is asked whether it may grow, and
 * a refusal leaves no plan. Wall-clock times of suggestions are read in the venue's zone and are
 * ISO instants from there on.
 */
import type { ShiftSuggestion } from '@/api/scheduling/events/bookedProjects';
import { parseSuggestionRange } from '@/api/scheduling/events/eventDates';
import { computeOutOfRangeDirection, promptOutOfRangeChoice } from '@/api/scheduling/events/eventWindow';
import { createEvent, type FirstShift } from '@/api/scheduling/events/eventWrites';
import { newLocalId } from '@/api/scheduling/newId';
import { useSave } from '@/components/forms/useSave';
import { countOf } from '@/lib/text/countOf';
import { zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';

import { canSaveEvent } from '../eventFields/canSaveEvent';
import { instantsOf } from '../eventFields/useEventDates';

import type { useEventDraft } from './useEventDraft';

type Form = Pick<ReturnType<typeof useEventDraft>, 'entry' | 'draft' | 'division' | 'dates'>;

/** The start and end of an event or a shift. */
type Window = Pick<FirstShift, 'startDate' | 'endDate'>;

interface Plan {
  window: Window;
  shifts: FirstShift[];
}

/** Checks what was entered, and saves the event with its chosen shifts. */
export function useCreateEvent({ entry, draft, division, dates }: Form, onDone: () => void) {
  const { place, linkedProject } = draft;
  const { timeZone } = place;
  const eventName = draft.eventName.trim();
  // Serves as the input of the field check, as the fallback for shifts without booked times, and
  // as the window that the shifts are compared with.
  const entered = instantsOf(dates, timeZone);

  const { save, isSending } = useSave(
    async (id: string, { window, shifts }: Plan) => {
      const { venueId, state } = place;
      const projectId = linkedProject?.projectId;
      const where = { enteredIn: timeZone, venueId, division, state };
      return createEvent(id, { eventName, ...window, ...where, notes: draft.notes, projectId }, shifts);
    },
    {
      async check() {
        // Without a zone, the wall times of the suggestions cannot be turned into instants.
        if (!timeZone) return null;
        const shifts = shiftsOf(draft.shiftSuggestions, entered, timeZone);
        const window = await windowFor(shifts, entered, timeZone);
        // A null window passes through as a null plan.
        return window && { window, shifts };
      },
      entry,
      draftKey: 'new event',
      isNew: true,
      makeId: () => newLocalId('event'),
      failureTitle: 'Error',
      failureMessage: 'Failed to create event',
      // Counts the shifts that were created, not the suggestions. Without shifts the text is just
      // the name and "saved."
      success({ shiftIds: { length: count } }) {
        const andShifts = count > 0 ? ` and ${countOf(count, 'shift')}` : '';
        return ['Event created', `"${eventName}"${andShifts} saved.`];
      },
      then: onDone,
    },
  );

  function create() {
    // The name was trimmed above, so one made up of spaces is tested as empty.
    if (canSaveEvent({ eventName, timeZone, ...entered })) void save();
  }

  return { isCreating: isSending, create };
}

/** The shifts to create, one for each person of a chosen suggestion. */
function shiftsOf(suggestions: ShiftSuggestion[], event: Window, timeZone: string): FirstShift[] {
  return suggestions
    .filter(({ selected }) => selected)
    .flatMap((suggestion) => {
      const shift = { shiftType: suggestion.shiftType, ...timesOf(suggestion, event, timeZone) };
      // A quantity of 3 gives three entries that share one object, so none of them may be changed
      // in place.
      return Array.from({ length: suggestion.quantity }, () => shift);
    });
}

/** When suggested shifts start and end. If the client has booked no time, the event's times are used. */
export function timesOf(suggestion: ShiftSuggestion, event: Window, timeZone: Zone): Window {
  // The parsed date carries clock time without a zone: 13:00 on June 2, 2031 in New York becomes
  // 2031-06-02T17:00:00.000Z.
  const toInstant = (wallTime: Date) => zonedWallTimeToUtc(wallTime, timeZone).toISOString();
  // Start and end fall back separately, so a suggestion with only a start runs until the event
  // ends.
  const { start, end } = parseSuggestionRange(suggestion);
  return {
    startDate: start ? toInstant(start) : event.startDate,
    endDate: end ? toInstant(end) : event.endDate,
  };
}

/** The event's times, extended to its shifts if the user agrees. Null if the user wants to change them first. */
async function windowFor(shifts: FirstShift[], event: Window, tz: string): Promise<Window | null> {
  // ISO texts sort in the order of their times.
  const [first] = [...shifts].sort((a, b) => a.startDate.localeCompare(b.startDate));
  // Sorted anew by end, because the shift that starts last need not be the one that ends last.
  // Both sorts work on copies, as sort reorders its array and the shifts are still to be saved in
  // their order.
  const [last] = [...shifts].sort((a, b) => b.endDate.localeCompare(a.endDate));
  if (!first || !last) return event;
  const [eventStartIso, eventEndIso] = [event.startDate, event.endDate];
  const direction = computeOutOfRangeDirection(first.startDate, last.endDate, eventStartIso, eventEndIso);
  if (!direction) return event;
  // The question names a single shift: the one that ends last if the event is overrun, otherwise
  // the earliest.
  const outside = direction === 'after' ? last : first;
  const isWanted = await promptOutOfRangeChoice({
    direction,
    shiftStartIso: outside.startDate,
    shiftEndIso: outside.endDate,
    eventStartIso,
    eventEndIso,
    tz,
  });
  if (!isWanted) return null;
  // Both ends are widened as needed, whichever side was asked about. An event on June 1 from 12:00
  // to 18:00 with a shift on June 2 from 13:00 to 17:00 keeps its start and ends on June 2 at
  // 17:00.
  return {
    startDate: first.startDate < eventStartIso ? first.startDate : eventStartIso,
    endDate: last.endDate > eventEndIso ? last.endDate : eventEndIso,
  };
}
