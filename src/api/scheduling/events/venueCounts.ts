import { messageOf } from '@/lib/text/errorText';
import { BUBBLE_API_BASE_URL } from '@/services/config';
import { legacyFetch } from '@/services/signIn/legacyAccess';
import { getDataClient, hasDataToken } from '@/services/supabaseData';

const FRESH_FOR_MS = 7 * 24 * 60 * 60 * 1000;
const PAGE_SIZE = 100;
const MAX_EVENTS = 10_000;
/** How many venues are stored at once: a request's address holds only so many ids. */
const MAX_RECORDS = 50;

/**
 * Brings the counts of events at each venue in line with the legacy events, once a week for the whole firm. New events are
 * counted as they are made. Nobody waits for it, so failures are only logged.
 */
export async function seedVenueEventCounts(): Promise<void> {
  if (!hasDataToken()) return;
  try {
    if (await isSeedFresh()) return;
    const counts = [...(await countLegacyEvents())];
    for (let index = 0; index < counts.length; index += MAX_RECORDS) {
      // If one portion can't be stored, the next ones still are.
      await storeCounts(new Map(counts.slice(index, index + MAX_RECORDS))).catch((error) =>
        console.warn('[VenueAnalytics] Bulk upsert error:', messageOf(error)),
      );
    }
  } catch (error) {
    console.warn('[VenueAnalytics] Seed failed:', messageOf(error));
  }
}

async function isSeedFresh(): Promise<boolean> {
  const { data: newest } = await getDataClient()
    .from('venue_event_counts')
    .select('last_seeded_at, state_abbr')
    .order('last_seeded_at', { ascending: false, nullsFirst: false })
    // The newest counts are out of date if none has a state: they are from a time when no states were stored.
    .order('state_abbr')
    .limit(1)
    .maybeSingle();
  if (!newest?.last_seeded_at || newest.state_abbr === null) return false;
  return Date.now() - Date.parse(newest.last_seeded_at) < FRESH_FOR_MS;
}

/** How many legacy events each venue has, by the venues' legacy ids. */
async function countLegacyEvents(): Promise<Map<string, number>> {
  const counts = new Map<string, number>();
  let read = 0;
  let isMore = true;
  while (isMore) {
    const { results = [], remaining = 0 } = await readLegacyEvents(read);
    for (const { Venue: venue } of results) {
      if (venue) counts.set(venue, (counts.get(venue) ?? 0) + 1);
    }
    read += results.length;
    isMore = results.length === PAGE_SIZE && remaining > 0 && read < MAX_EVENTS;
  }
  return counts;
}

interface LegacyEvents {
  results?: { Venue?: string }[];
  remaining?: number;
}

/** The oldest first. */
async function readLegacyEvents(cursor: number): Promise<LegacyEvents> {
  const query = `?limit=${PAGE_SIZE}&cursor=${cursor}&sort_field=Created%20Date&descending=false`;
  const answer = await legacyFetch(`${BUBBLE_API_BASE_URL.replace(/\/$/, '')}/Event${query}`);
  if (!answer.ok) throw new Error(`The legacy events can't be read (${answer.status})`);
  return ((await answer.json()) as { response?: LegacyEvents }).response ?? {};
}

async function storeCounts(counts: Map<string, number>): Promise<void> {
  const client = getDataClient();
  const { data: venues } = await client
    .from('venues')
    .select('bubble_id, name')
    .in('bubble_id', [...counts.keys()])
    .throwOnError();
  const records = venues.flatMap(({ bubble_id, name }) =>
    name
      ? {
          venue_id: bubble_id,
          venue_name: name,
          state_abbr: parseStateFromVenueName(name) || null,
          event_count: counts.get(bubble_id)!,
        }
      : [],
  );
  if (records.length === 0) return;
  await client.rpc('upsert_venue_event_counts_bulk', { p_records: records }).throwOnError();
}

/** "NY" of "NY / Palisade Stadium"; empty for a name that doesn't begin so. */
export function parseStateFromVenueName(name: string): string {
  const [first = '', ...others] = name.split(' / ');
  return others.length > 0 && /^[A-Z]{2}$/.test(first.trim()) ? first.trim() : '';
}

export interface TopVenue {
  venueId: string;
  venueName: string;
  eventCount: number;
  stateAbbr: string;
}

/** Where the firm works most. */
export async function getTopVenues(limit = 60): Promise<TopVenue[]> {
  const { data } = await getDataClient()
    .from('venue_event_counts')
    .select('venue_id, venue_name, event_count, state_abbr')
    .order('event_count', { ascending: false })
    .limit(limit)
    .throwOnError();
  return data.map(({ venue_id, venue_name, event_count, state_abbr }) => ({
    venueId: venue_id,
    venueName: venue_name ?? '',
    eventCount: event_count,
    stateAbbr: state_abbr ?? '',
  }));
}
