import { formatClocks, formatDateShort, formatTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

const MOST_NAMED = 8;

/** "Thu, Jul 3, 23:00 – 07:00 CDT, not Fri, Jul 4, 00:00 – 08:00 EDT". Null if the start has the same hour in both zones. */
export function compareClocks(
  { start, end }: { start: string | null; end: string | null },
  before: Zone,
  after: Zone,
): string | null {
  if (!start || formatTime24(start, before) === formatTime24(start, after)) return null;
  const times = (zone: Zone) => `${formatDateShort(start, zone)}, ${formatClocks([start, end], zone)}`;
  return `${times(after)}, not ${times(before)}`;
}

/**
 * What to check after a venue's time zone has changed: its coming events begin at the same moment, which is another hour
 * there. Null if the next events aren't known to move.
 */
export async function describeMovedClocks(
  venueId: string,
  before: Zone,
  after: Zone,
): Promise<string | null> {
  if (!before || !after || before === after) return null;
  const { data: events, count } = await getDataClient()
    .from('events')
    .select('name:event_name, start:start_date, end:end_date', { count: 'exact' })
    .eq('venue', venueId)
    .gt('end_date', serverNow())
    .order('start_date')
    .limit(MOST_NAMED)
    .throwOnError();
  const lines = events.flatMap(({ name, ...times }) => {
    const clocks = compareClocks(times, before, after);
    return clocks ? `• ${name ?? 'Event'}: now ${clocks}` : [];
  });
  if (lines.length === 0) return null;
  const rest = (count ?? 0) - events.length;
  return [
    "This venue's time zone has changed. Its upcoming events and shifts show new local times:",
    ...lines,
    ...(rest > 0 ? [`and ${rest} more.`] : []),
  ].join('\n');
}
