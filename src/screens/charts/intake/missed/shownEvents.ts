import { formatDayLocally } from '@/lib/time/days';
import { lastMomentOf } from '@/lib/time/eventTime';
import type { MissedChartEvent } from '@/api/charts/missedCharts';

const RECENT = 10;

/** The active events and the latest past ones. With a search, all events that match it. */
export function shownEvents(events: MissedChartEvent[], search: string): MissedChartEvent[] {
  const wanted = search.trim().toLowerCase();
  if (wanted) return events.filter(({ eventName }) => eventName.toLowerCase().includes(wanted));
  const recent = events.filter(({ isActive }) => !isActive).slice(0, RECENT);
  return [...events.filter(({ isActive }) => isActive), ...recent];
}

/** "Jun 3, 2025 – Jun 5, 2025", or the one day. */
export function formatDateRange({
  startDate,
  endDate,
}: Pick<MissedChartEvent, 'startDate' | 'endDate'>): string {
  const [first, last] = [startDate, lastMomentOf(startDate, endDate)].map((date) =>
    formatDayLocally(date, 'Jan 5, 2026'),
  );
  return first === last ? first! : `${first} – ${last}`;
}
