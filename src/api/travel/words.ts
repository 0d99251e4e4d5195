import { formatDay } from '@/lib/time/days';
import { formatDateTime24 } from '@/lib/time/time24';
import { formatInTz, type Zone } from '@/lib/time/zoneTime';

import type { TravelRequest } from './travel';

/** By the status of a trip: a sentence for its card, and a word or two for the home page. */
const STATUSES = new Map<string, readonly [sentence: string, short: string]>([
  ['requested', ['Requested — the travel coordinator will arrange your flight.', 'Requested']],
  ['acknowledged', ['The travel coordinator has your request.', 'Acknowledged']],
  ['in_progress', ['The travel coordinator is booking your flight.', 'In Progress']],
  ['pending_approval', ['Fare pending approval.', 'Pending Approval']],
  ['info_needed', ['Action needed: confirm your departure airport below.', 'Action Needed']],
  ['booked', ['✅ Booked — your itinerary is below.', 'Booked']],
  ['changed', ['Itinerary updated — see below.', 'Updated']],
  ['planned', ['Travel planned.', 'Planned']],
  ['confirmed', ['Travel confirmed.', 'Confirmed']],
]);

export const statusMessage = (status: string): string => STATUSES.get(status)?.[0] ?? status;

export const shortStatus = (status: string): string => STATUSES.get(status)?.[1] ?? capitalise(status);

/** "info_needed" is "Info Needed". */
export const capitalise = (word: string): string =>
  word.replaceAll('_', ' ').replace(/(^| )\p{L}/gu, (letter) => letter.toUpperCase());

/** Jun 5, 14:05. A text that is no time is shown as it is. */
export const formatSegmentTime = (instant: string | null, zone: Zone): string =>
  instant ? (written(() => formatDateTime24(instant, zone)) ?? instant) : '—';

/** Jun 5, 02:30 PM */
export const formatEarliest = (instant: string, zone: Zone): string =>
  written(() =>
    formatInTz(new Date(instant), zone, {
      month: 'short',
      day: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
    }),
  ) ?? instant;

function written(write: () => string): string | null {
  try {
    return write();
  } catch {
    return null;
  }
}

/** Jun 5, 2026 – Jun 9, 2026. A day of the calendar is the same one everywhere. */
export function formatWindowRange(start: string | null, end: string | null, zone: Zone): string {
  const write = (time: string) => {
    const isDay = /^\d{4}-\d\d-\d\d$/.test(time);
    return written(() => formatDay(time, 'Jan 5, 2026', isDay ? 'UTC' : zone)) || time;
  };
  return [start, end]
    .filter((time) => time !== null)
    .map(write)
    .join(' – ');
}

/** Null if the traveler has named neither an airport nor an earliest departure. */
export function prefsSummary(request: TravelRequest): string | null {
  const { departure_airport_code: airport, traveler_outbound_earliest_at: earliest, eventTz } = request;
  const parts = [airport && `From ${airport}`, earliest && `after ${formatSegmentTime(earliest, eventTz)}`];
  return parts.filter(Boolean).join(' · ') || null;
}
