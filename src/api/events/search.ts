import { containsText } from '@/lib/text/containsText';

import { selectEvents, toFacts, type EventFacts } from './facts';

const MAX_SEARCH_LENGTH = 100;

interface EventQuery {
  search?: string;
  /** Leaves out events that ended earlier. */
  endsAfter?: Date;
  /** Leaves out events that don't use the dispatch board. */
  dispatchedOnly?: boolean;
  /** Whether the first event to start comes first. Otherwise it is the last one. */
  soonestFirst?: boolean;
  limit?: number;
}

export async function fetchEvents({
  search,
  endsAfter,
  dispatchedOnly,
  soonestFirst = false,
  limit = search === undefined ? 100 : 200,
}: EventQuery = {}): Promise<EventFacts[]> {
  let query = selectEvents().order('start_date', { ascending: soonestFirst, nullsFirst: false }).limit(limit);
  if (endsAfter) query = query.gt('end_date', endsAfter.toISOString());
  if (dispatchedOnly) query = query.eq('use_cad', true);
  const text = search?.trim().slice(0, MAX_SEARCH_LENGTH);
  if (text) query = query.or(containsText(['event_name'], text));
  const { data } = await query.throwOnError();
  return data.map(toFacts);
}
