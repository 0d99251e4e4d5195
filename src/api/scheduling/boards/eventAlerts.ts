import { countOf } from '@/lib/text/countOf';
import { formatDay } from '@/lib/time/days';
import { lastMomentOf } from '@/lib/time/eventTime';
import { formatBareClocks, formatTimeRange24, sameCalendarDayInTz } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import type { EventStaffingSummary } from '../events/events';

export interface EventAlertLine {
  text: string;
  severity: 'destructive' | 'alert' | 'success';
}

export interface EventAlertSummary {
  line1: EventAlertLine;
  line2: EventAlertLine | null;
}

type Figures = Pick<
  EventStaffingSummary,
  | 'unpublishedShifts'
  | 'pendingRequestCount'
  | 'openShifts'
  | 'pendingTradeCount'
  | 'filledShifts'
  | 'confirmedShifts'
>;

/** What still needs doing for an event, the most urgent first. */
export function computeEventAlerts(event: Figures): EventAlertSummary {
  const {
    unpublishedShifts: drafts,
    pendingRequestCount,
    openShifts: open,
    pendingTradeCount: trades,
  } = event;
  const unconfirmed = event.filledShifts - event.confirmedShifts;
  const alert = (text: string): EventAlertLine => ({ text, severity: 'alert' });

  const matters = [
    pendingRequestCount > 0 && alert('Requests pending'),
    open > 0 && alert(`${open} open`),
    trades > 0 && alert(`${countOf(trades, 'trade')} pending`),
  ].filter((line) => line !== false);
  const last = unconfirmed > 0 ? alert(`${unconfirmed} unconfirmed`) : null;
  if (drafts > 0) {
    return { line1: { text: `${drafts} unpublished`, severity: 'destructive' }, line2: matters[0] ?? last };
  }
  if (matters[0]) return { line1: matters[0], line2: last };
  return { line1: last ?? { text: 'All set', severity: 'success' }, line2: null };
}

/** Null without a start. An end that isn't known counts as the start. */
export function formatTimeRange(
  start: string | undefined,
  end: string | undefined,
  timeZone: Zone,
): string | null {
  if (!start || Number.isNaN(Date.parse(start))) return null;
  const last = end && !Number.isNaN(Date.parse(end)) ? end : start;
  return timeZone ? formatBareClocks([start, last], timeZone) : formatTimeRange24(start, last);
}

const NEXT_MORNING_MS = 12 * 3_600_000;

/** Wed, Dec 30 – Sat, Jan 2. A night that ends in the morning counts as one day. */
export function formatDays(start: string, end: string, timeZone: Zone): string {
  const first = formatDay(start, 'Mon, Jan 5', timeZone);
  const lastEvening = Date.parse(end) - NEXT_MORNING_MS;
  const hasMore = lastEvening > Date.parse(start) && !sameCalendarDayInTz(start, lastEvening, timeZone);
  return hasMore ? `${first} – ${formatDay(lastMomentOf(start, end), 'Mon, Jan 5', timeZone)}` : first;
}

/** The year under which a search lists an event. */
export function yearOf({ startDate }: Pick<EventStaffingSummary, 'startDate'>): string {
  return startDate ? String(new Date(startDate).getFullYear()) : 'Unknown';
}
