import type { EditableShift } from '@/api/scheduling/shifts/editableShift';
import { combineDateAndTime } from '@/api/scheduling/events/eventDates';
import type { ShiftUpdateInput } from '@/api/scheduling/shifts/shiftWrites';
import type { ShiftEvent } from '@/api/shifts/assignment';
import { getStateById, getStateByNameOrAbbr, isStatesCacheReady } from '@/api/usStates';
import type { AssignmentResult } from '@/components/scheduling/placePickers';
import { writtenAnew } from '@/lib/changedFields';
import type { LegacyUserId } from '@/lib/ids';
import { formatDayLocally } from '@/lib/time/days';
import { formatBareTime24 } from '@/lib/time/time24';
import { utcToZonedWallTime, zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';
import { serverNow } from '@/services/serverClock';

import { revived, type EventDates } from '../eventFields/useEventDates';

/** Empty after the scheduler has tapped the chosen kind again, which clears it. */
export type AssignmentKind = 'facility' | 'field' | 'operations' | '';

/** Where a shift is worked. This is one value, since the form gives a shift either a tent or a unit. */
export interface Assignment {
  kind: AssignmentKind;
  /** The legacy id of the tent or unit, if one is chosen. */
  id?: string;
  label?: string;
}

const NOT_ASSIGNED: Assignment = { kind: 'facility' };

/** The values of the forms for a new and for an existing shift. Days and times are in the event's time zone. */
export interface ShiftFormState extends EventDates {
  event: { id: string; name: string } | null;
  shiftType: string;
  staff: { id: LegacyUserId; name: string; role?: string } | null;
  /** The abbreviations of the states whose providers see the shift. If empty, those of all states do. */
  states: string[];
  assignment: Assignment;
  notes: string;
  techBagRequired: boolean;
  requiresWrapUp: boolean;
}

export const MAX_NOTES_LENGTH = 500;

const START_HOUR = 8;
const END_HOUR = 20;

/** The first values of the form for a new shift. They come from its event, once it is known, and from `dayKey`. */
export function newShiftValues(event: ShiftEvent | null | undefined, dayKey?: string): ShiftFormState {
  const state = event && (event.eventState || event.venueState);
  return {
    ...wholeDay(dayOf(dayKey) ?? dayOfEvent(event) ?? new Date(serverNow())),
    event: null,
    shiftType: 'EMT',
    staff: null,
    states: state ? [abbreviationOf(state) ?? state] : [],
    assignment: NOT_ASSIGNED,
    notes: '',
    techBagRequired: true,
    requiresWrapUp: false,
  };
}

function wholeDay(day: Date): EventDates {
  const at = (hour: number) => new Date(day.getFullYear(), day.getMonth(), day.getDate(), hour);
  return {
    startDate: at(START_HOUR),
    startTime: at(START_HOUR),
    endDate: at(END_HOUR),
    endTime: at(END_HOUR),
  };
}

function dayOf(key = ''): Date | null {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(key) ?? [];
  return year ? new Date(Number(year), Number(month) - 1, Number(day)) : null;
}

function dayOfEvent(event: ShiftEvent | null | undefined): Date | null {
  return event?.eventStartDate
    ? utcToZonedWallTime(new Date(event.eventStartDate), event.eventTimeZone)
    : null;
}

export function storedShiftValues(shift: EditableShift): ShiftFormState {
  const { providerId } = shift;
  return {
    ...storedTimes(shift),
    event: { id: shift.eventId, name: shift.eventName },
    shiftType: shift.shiftType,
    staff: providerId ? { id: providerId, name: shift.providerName ?? '' } : null,
    states: abbreviationsOf(shift.stateVisibility ?? []),
    assignment: storedAssignment(shift),
    notes: shift.notes ?? '',
    techBagRequired: shift.techBagRequired,
    requiresWrapUp: shift.requiresWrapUp,
  };
}

export function storedAssignment(shift: EditableShift): Assignment {
  const { assignedFacility, facilityName, assignedUnit, unitLabel } = shift;
  if (assignedFacility) return { kind: 'facility', id: assignedFacility, label: facilityName };
  if (assignedUnit) return { kind: 'field', id: assignedUnit, label: unitLabel ?? '' };
  return NOT_ASSIGNED;
}

function storedTimes(shift: EditableShift): EventDates {
  const wallTime = (instant: string) =>
    instant ? utcToZonedWallTime(new Date(instant), shift.eventTimeZone) : null;
  const [start, end] = [wallTime(shift.startDate), wallTime(shift.endDate)];
  const dates = {
    // Some older shifts lack a time, or both.
    ...wholeDay(start ?? end ?? dayOfEvent(shift) ?? new Date(serverNow())),
    ...(start && { startDate: start, startTime: start }),
    ...(end && { endDate: end, endTime: end }),
  };
  // Days and times are stored apart, so that a change of one doesn't count as a change of the other.
  return {
    startDate: combineDateAndTime(dates.startDate, NOON),
    startTime: combineDateAndTime(NOON, dates.startTime),
    endDate: combineDateAndTime(dates.endDate, NOON),
    endTime: combineDateAndTime(NOON, dates.endTime),
  };
}

const NOON = new Date(2000, 0, 1, 12);

export const SHIFT_LABELS = {
  staff: 'Staff Member',
  states: 'State Visibility',
  requiresWrapUp: 'Require Shift Wrap-Up',
};

export const formatDay = (day: Date) => formatDayLocally(day, 'Mon, Jan 5');

/** The values that the user reads in another way than the form holds them. */
export function shiftInWords(values: ShiftFormState) {
  const { startDate, startTime, endDate, endTime } = revived(values);
  const { id, label } = values.assignment;
  return {
    startDate: formatDay(startDate),
    startTime: formatBareTime24(startTime),
    endDate: formatDay(endDate),
    endTime: formatBareTime24(endTime),
    staff: values.staff?.name || undefined,
    assignment: id ? label || undefined : '',
  };
}

export const hasTimes = ({ startDate, endDate }: EditableShift) => Boolean(startDate && endDate);

/** Older shifts name their states by id, by name, or in small letters. */
function abbreviationsOf(states: string[]): string[] {
  if (!isStatesCacheReady()) return states;
  return [...new Set(states.flatMap((state) => abbreviationOf(state) ?? []))];
}

function abbreviationOf(state: string): string | undefined {
  if (!isStatesCacheReady()) return undefined;
  return (getStateById(state) ?? getStateByNameOrAbbr(state))?.abbreviation;
}

/** Changes the event and clears what was chosen for the old one: the tent or unit, and the staff member. */
export function withEvent(event: ShiftFormState['event']): Partial<ShiftFormState> {
  return { event, assignment: NOT_ASSIGNED, staff: null };
}

/** Takes over what was chosen in the picker for tents and units. */
export function withAssignment({ mode, id, label }: AssignmentResult): Partial<ShiftFormState> {
  return { assignment: { kind: mode === 'unit' ? 'field' : mode, ...(id && { id, label }) } };
}

const MISSING_PLACE: Record<AssignmentKind, string> = {
  '': 'Pick a medical facility for this shift.',
  facility: 'Pick a medical facility for this shift.',
  field: 'Pick a unit for this shift.',
  operations: 'Pick an operations unit for this shift.',
};

/** What is wrong with the shift, in words for the scheduler. */
export function problemOf(values: ShiftFormState): string | null {
  const { start, end } = spanOf(values);
  if (!values.event) return null;
  if (end <= start) return 'End must be after start.';
  const { kind, id } = values.assignment;
  return id ? null : MISSING_PLACE[kind];
}

function spanOf({ startDate, startTime, endDate, endTime }: EventDates) {
  return { start: combineDateAndTime(startDate, startTime), end: combineDateAndTime(endDate, endTime) };
}

/** The form's values as they are stored. */
export function toShiftInput(values: ShiftFormState, zone: Zone) {
  const { start, end } = spanOf(values);
  const { kind, id: placeId = null } = values.assignment;
  return {
    shiftType: values.shiftType,
    startDate: zonedWallTimeToUtc(start, zone).toISOString(),
    endDate: zonedWallTimeToUtc(end, zone).toISOString(),
    providerId: values.staff?.id ?? null,
    notes: values.notes.trim() || null,
    stateVisibility: values.states.length > 0 ? values.states : null,
    assignedFacility: kind === 'facility' ? placeId : null,
    assignedUnit: kind === 'facility' ? null : placeId,
    techBagRequired: values.techBagRequired,
    requiresWrapUp: values.requiresWrapUp,
  } satisfies ShiftUpdateInput;
}

const MADE_OF: Record<keyof ReturnType<typeof toShiftInput>, (keyof ShiftFormState)[]> = {
  shiftType: ['shiftType'],
  startDate: ['startDate', 'startTime'],
  endDate: ['endDate', 'endTime'],
  providerId: ['staff'],
  notes: ['notes'],
  stateVisibility: ['states'],
  assignedFacility: ['assignment'],
  assignedUnit: ['assignment'],
  techBagRequired: ['techBagRequired'],
  requiresWrapUp: ['requiresWrapUp'],
};

/** What was `changed` in the form, and the times that the shift still lacks. */
export function toShiftChanges(
  changed: Partial<ShiftFormState>,
  values: ShiftFormState,
  shift: EditableShift,
): ShiftUpdateInput {
  const all = toShiftInput(values, shift.eventTimeZone);
  const changes: ShiftUpdateInput = {
    ...(!shift.startDate && { startDate: all.startDate }),
    ...(!shift.endDate && { endDate: all.endDate }),
    ...writtenAnew(all, MADE_OF, changed),
  };
  // If the same provider was picked again, the shift keeps its status.
  if (changes.providerId === undefined || changes.providerId === (shift.providerId ?? null)) return changes;
  const status = deriveStatusForProviderChange(shift.status, changes.providerId !== null);
  return status === shift.status ? changes : { ...changes, status };
}

/** The status of a shift that somebody else works now, or nobody. */
export function deriveStatusForProviderChange(status: string, hasStaff: boolean): string {
  switch (status.toLowerCase()) {
    case 'empty':
    case 'unpublished':
    case 'cancelled':
    case 'completed':
      return status;
    case 'open':
      return hasStaff ? 'Assigned' : status;
    case 'confirmed':
      // The new provider hasn't confirmed the shift yet.
      return hasStaff ? 'Assigned' : 'Unpublished';
    default:
      return hasStaff ? status : 'Unpublished';
  }
}
