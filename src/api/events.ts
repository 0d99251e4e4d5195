/*
 * Reads short summaries of events from the hosted database, optionally narrowed by text and by end
 * date. Events without a start come last.
 */
import { containsText } from '../lib/text/containsText';
import { getDataClient } from '../services/supabaseData';

const MAX_SEARCH_LENGTH = 100;

export interface EventSummary {
  /** The event's legacy id. */
  eventId: string;
  eventName: string;
  /** In ISO 8601, or empty. */
  startDate: string;
}

interface EventQuery {
  search?: string;
  /** Leaves out events that have ended. */
  upcomingOnly?: boolean;
  /**
   * Defaults to 100, or to 200 once `search` is given, even as an empty string.
   */
  limit?: number;
}

/** The last to start comes first. */
export async function fetchEvents({
  search,
  upcomingOnly,
  limit = search === undefined ? 100 : 200,
}: EventQuery = {}): Promise<EventSummary[]> {
  let query = getDataClient()
    .from('events')
    .select('bubble_id, event_name, start_date')
    .order('start_date', { ascending: false, nullsFirst: false })
    .limit(limit);
  // This also drops events without an end date, since SQL never finds null greater than a time.
  if (upcomingOnly) query = query.gt('end_date', new Date().toISOString());
  // Blank text adds no filter.
  const text = search?.trim().slice(0, MAX_SEARCH_LENGTH);
  if (text) query = query.or(containsText(['event_name'], text));

  const { data, error } = await query;
  if (error) throw error;
  return data.map((row) => ({
    eventId: row.bubble_id ?? '',
    eventName: row.event_name || 'Unnamed Event',
    startDate: row.start_date ?? '',
  }));
}
