import { resolveVenueLocation } from '../lib/venueAddress';
import { readStoredJson, storeJson } from '../services/storedJson';
import { getDataClient } from '../services/supabaseData';
import { fetchStaff, type StaffMember } from './staff';
import { getStateById, getStateByNameOrAbbr, isStatesCacheReady } from './usStates';

const STORAGE_KEY = 'sentrova_venues_cache';
const FRESH_FOR_MS = 30 * 24 * 60 * 60 * 1000;
/** The server never answers with more rows at once. */
const PAGE_SIZE = 1000;
/** A text that no venue has isn't looked for again at the server before this time has passed. */
const MISS_HOLDS_FOR_MS = 60_000;

export interface VenueSummary {
  /** The venue's legacy id. */
  id: string;
  name: string;
  address: string;
  latitude?: number;
  longitude?: number;
  timeZone: string | null;
}

interface ListedVenue extends VenueSummary {
  /** A state's legacy id or its abbreviation. */
  state: string;
  /** Everything that one may search for, in lower case. */
  searchText: string;
}

let directory: ListedVenue[] | null = null;
let loading: Promise<ListedVenue[]> | null = null;
let lastMiss = { text: '', at: 0 };

/**
 * Venues with the text in their name, address, notes or contact. They are searched on the phone; the server is asked
 * when nothing is found, since the venue may be new. Fails when there is no directory and none can be loaded.
 */
export async function searchVenues(text: string, limit = 12, state?: string): Promise<VenueSummary[]> {
  const searched = text.trim().toLowerCase();
  const matches = ({ searchText }: ListedVenue) => searchText.includes(searched);

  const venues = directory ?? (await loadOnce(loadDirectory));
  let found = (state ? venues.filter(liesIn(state)) : venues).filter(matches);
  if (found.length === 0 && searched && !state && !isKnownMiss(searched)) {
    found = (await loadOnce(fetchDirectory)).filter(matches);
    if (found.length === 0) lastMiss = { text: searched, at: Date.now() };
  }
  return found.slice(0, limit).map(({ state, searchText, ...summary }) => summary);
}

/** Whoever types on after a miss can't find anything either. */
function isKnownMiss(text: string): boolean {
  return lastMiss.text !== '' && text.includes(lastMiss.text) && Date.now() - lastMiss.at < MISS_HOLDS_FOR_MS;
}

/** Compares the states themselves where both are known, and else looks for the text. */
function liesIn(filter: string): (venue: ListedVenue) => boolean {
  const stateOf = (text: string) =>
    isStatesCacheReady() ? (getStateById(text) ?? getStateByNameOrAbbr(text)) : null;
  const wanted = stateOf(filter);
  const text = filter.toLowerCase();
  return ({ state, searchText }) => {
    const own = state ? stateOf(state) : null;
    return wanted && own ? wanted.id === own.id : state !== '' && searchText.includes(text);
  };
}

/** Callers that come at the same time share one load. */
function loadOnce(load: () => Promise<ListedVenue[]>): Promise<ListedVenue[]> {
  loading ??= load()
    .then((venues) => (directory = venues))
    .finally(() => (loading = null));
  return loading;
}

async function loadDirectory(): Promise<ListedVenue[]> {
  return (await readStored()) ?? fetchDirectory();
}

async function readStored(): Promise<ListedVenue[] | null> {
  const stored = await readStoredJson<{ venues: ListedVenue[]; lastUpdated: number }>(
    STORAGE_KEY,
    '[Venues] Failed to load cache',
  );
  const isFresh = Array.isArray(stored?.venues) && Date.now() - stored.lastUpdated < FRESH_FOR_MS;
  return isFresh ? stored.venues : null;
}

async function fetchDirectory(): Promise<ListedVenue[]> {
  const venues: ListedVenue[] = [];
  let isMore = true;
  while (isMore) {
    const { data, error } = await selectVenues()
      .order('name')
      .order('bubble_id')
      .range(venues.length, venues.length + PAGE_SIZE - 1);
    if (error) throw new Error(`Supabase venues query failed: ${error.message}`);
    venues.push(...data.map(toListedVenue));
    isMore = data.length === PAGE_SIZE;
  }
  void storeJson(STORAGE_KEY, { venues, lastUpdated: Date.now() }, '[Venues] Failed to save cache');
  return venues;
}

const selectVenues = () =>
  getDataClient()
    .from('venues')
    .select(
      `bubble_id, name, full_address, street_address, city, zip_code, state, time_zone, division, type, report_group,
      main_poc_name, main_poc_phone, w3w, notes`,
    )
    .not('active', 'is', false);

type VenueRow = NonNullable<Awaited<ReturnType<typeof selectVenues>>['data']>[number];

function toListedVenue(row: VenueRow): ListedVenue {
  const pin = resolveVenueLocation({ full_address: row.full_address });
  const street =
    row.street_address && [row.street_address, row.city, row.zip_code].filter(Boolean).join(', ');
  const address = pin.address || street || '';
  const searchable = [
    row.name,
    address,
    row.city,
    row.state,
    row.division,
    row.type,
    row.report_group?.join(', '),
    row.street_address,
    row.zip_code,
    row.w3w,
    row.notes,
    row.main_poc_name,
    row.main_poc_phone,
  ];
  return {
    ...pin,
    id: row.bubble_id ?? '',
    name: row.name ?? '',
    address,
    timeZone: row.time_zone,
    state: row.state ?? '',
    searchText: searchable.filter(Boolean).join(' ').toLowerCase(),
  };
}

/** Who may work at a venue, for one that doesn't take everybody. */
export interface VenueRestriction {
  venueName: string;
  staff: StaffMember[];
}

/** None for a venue that takes everybody, and for one that can't be read. */
export async function fetchVenueRestriction(venueId: string): Promise<VenueRestriction | null> {
  const client = getDataClient();
  const { data: venue } = await client
    .from('venues')
    .select('is_restricted, name')
    .eq('bubble_id', venueId)
    .maybeSingle();
  if (!venue?.is_restricted) return null;
  const { data: authorized } = await client
    .from('venue_authorized_users')
    .select('user_id')
    .eq('venue_bubble_id', venueId);
  return {
    venueName: venue.name ?? '',
    staff: await fetchStaff((authorized ?? []).map(({ user_id }) => user_id)),
  };
}

export type Outcome = { success: true } | { success: false; error: string };

export async function addVenueAuthorizedUser(venueId: string, chatUserId: string): Promise<Outcome> {
  const { error } = await getDataClient()
    .from('venue_authorized_users')
    .insert({ venue_bubble_id: venueId, user_id: chatUserId });
  return error ? { success: false, error: error.message } : { success: true };
}
