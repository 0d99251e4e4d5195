import { formatClocks, formatDateShort, formatTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

const MOST_NAMED = 8;

/**
 * What to check once a venue has other clocks: its coming events begin at the same moment, which is another hour there. Null
 * where nothing has moved.
 */
export async function describeMovedClocks(
  venueId: string,
  before: Zone,
  after: Zone,
): Promise<string | null> {
  if (!before || !after || before === after) return null;
  const { data: events, count } = await getDataClient()
    .from('events')
    .select('event_name, start_date, end_date', { count: 'exact' })
    .eq('venue', venueId)
    .gt('end_date', serverNow())
    .order('start_date')
    .limit(MOST_NAMED)
    .throwOnError();
  const lines = events.flatMap(({ event_name: name, start_date: start, end_date: end }) =>
    start && formatTime24(start, before) !== formatTime24(start, after)
      ? `• ${name ?? 'Event'}, ${formatDateShort(start, after)}: now ${formatClocks([start, end], after, ' – ')}, not ${formatClocks([start, end], before, ' – ')}`
      : [],
  );
  if (lines.length === 0) return null;
  const rest = (count ?? 0) - events.length;
  return [
    'That place is in another time zone. Its coming events have moved, and their shifts with them:',
    ...lines,
    ...(rest > 0 ? [`and ${rest} more.`] : []),
  ].join('\n');
}
