/*
 * Builds the admin shift list from legacy records. The options become search constraints, the
 * shifts found name their events and providers, and those are read next to supply the names. A
 * related record that can't be read leads to a placeholder name, while a failed search fails the
 * whole call.
 */
import { toIso } from '../shifts/shift';

import type { AdminShift, ShiftQueryOptions } from './shifts/adminShifts';
import { readLegacyRecord, searchLegacyShifts, type LegacyConstraint } from './legacyRecords';
import { isOpenShift } from './shifts/shiftStatus';

/**
 * The search returns the earliest first, so the shifts beyond this number that are left out are
 * the latest ones.
 */
const MAX_SHIFTS = 50;

/** Shifts for schedulers without a hosted session. Legacy records have no places, clock times and bids. */
export async function fetchLegacyShifts(options: ShiftQueryOptions): Promise<AdminShift[]> {
  const records = await searchLegacyShifts(constraintsOf(options), MAX_SHIFTS);
  const events = await readAll(
    'event',
    records.map(({ Event }) => Event),
  );
  const people = await readAll(
    'user',
    records.map(({ Provider }) => Provider),
  );
  return records.map((record) => {
    const status = textOf(record.Status);
    // An empty provider becomes undefined, so the shift has no provider name at all. `Unknown` is
    // kept for a provider who is set but whose name can't be read.
    const providerId = textOf(record.Provider) || undefined;
    const person = people.get(providerId);
    const name = [person?.['First Name'], person?.['Last Name']].map(textOf).join(' ').trim();
    return {
      shiftId: textOf(record._id),
      eventId: textOf(record.Event),
      eventName: textOf(events.get(record.Event)?.['Event Name']) || 'Unknown Event',
      projectLabel: null,
      eventTimeZone: null,
      facilityName: '',
      venueId: null,
      venueName: '',
      venueAddress: null,
      shiftType: textOf(record.Type),
      startDate: timeOf(record['Shift StartDate']),
      endDate: timeOf(record['Shift EndDate']),
      status,
      isOpen: isOpenShift({ status, provider: providerId ?? null }),
      providerId,
      providerName: providerId && (name || 'Unknown'),
      confirmation: null,
      enrouteTime: null,
      sharedEta: null,
      clockInTime: null,
      clockOutTime: null,
      notes: textOf(record.Shift_Notes) || null,
      techBagRequired: false,
      pendingInterestCount: 0,
      pendingTradeCount: 0,
    };
  });
}

function constraintsOf(options: ShiftQueryOptions): LegacyConstraint[] {
  const { eventId, status, shiftId, overlapStart, overlapEnd, dateFrom, dateTo } = options;
  // The overlap pair finds shifts that touch a period, the date pair those that lie wholly inside
  // it. A shift from 22:00 to 06:00 overlaps a day that begins at midnight, but doesn't start
  // after that midnight. Both pairs exclude the limits themselves.
  const wanted: [string, LegacyConstraint['constraint_type'], string | Date | undefined][] = [
    ['_id', 'equals', shiftId],
    ['Event', 'equals', eventId],
    ['Status', 'equals', status],
    ['Shift StartDate', 'less than', overlapEnd],
    ['Shift EndDate', 'greater than', overlapStart],
    ['Shift StartDate', 'greater than', dateFrom],
    ['Shift EndDate', 'less than', dateTo],
  ];
  // Options that aren't given add no constraint. Dates are sent as milliseconds, strings as they
  // are.
  return wanted.flatMap(([key, constraint_type, value]) =>
    value === undefined
      ? []
      : [{ key, constraint_type, value: typeof value === 'string' ? value : value.getTime() }],
  );
}

/** Records by their ids. Those that can't be read are undefined. */
async function readAll(type: 'event' | 'user', ids: unknown[]) {
  // Several shifts often share an event or a provider, so each id is read once. Missing and empty
  // ids are left out, as an empty one would address the whole type.
  const distinct = [...new Set(ids)].filter((id): id is string => typeof id === 'string' && id !== '');
  // The failure is caught for each record, since a single rejection would otherwise reject the
  // whole `Promise.all`.
  const records = await Promise.all(
    distinct.map(async (id) => [id, await readLegacyRecord(type, id).catch(() => undefined)] as const),
  );
  return new Map<unknown, Record<string, unknown> | undefined>(records);
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
/**
 * Times may arrive as milliseconds or as text. A 0 is a real time, 1970-01-01, and only a missing
 * one becomes an empty string.
 */
const timeOf = (value: unknown) =>
  (typeof value === 'number' ? new Date(value).toISOString() : toIso(textOf(value) || null)) ?? '';
