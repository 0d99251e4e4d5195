import type { Database } from '@sentrova/api';

import { resolveVenueLocation } from '@/lib/places/venueAddress';
import { messageOf } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { allRows } from '@/services/data/allRows';
import { changed, type Read } from '@/services/data/reads';
import { readStoredJson, storeJson } from '@/services/storedJson';
import { getDataClient } from '@/services/supabaseData';

import { getStateById, getStateByNameOrAbbr, isStatesCacheReady } from '../usStates';

const STORAGE_KEY = 'sentrova_venues_cache';
const FRESH_FOR_MS = 30 * 24 * 60 * 60 * 1000;
const UPDATED_EVERY_MS = 60_000;
const UPDATE_PATIENCE_MS = 1_000;
/** The legacy service's changes may arrive as late as this. */
const LATEST_SYNC_MS = 24 * 60 * 60 * 1000;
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

interface Directory {
  venues: ListedVenue[];
  /** When the whole directory was read. */
  lastUpdated: number;
  /** When the server was last asked for changes. */
  changesAt?: number;
}

let directory: Directory | null = null;
let loading: Promise<Directory> | null = null;
let updating: { since: number; done: Promise<void> } = { since: 0, done: Promise.resolve() };
let lastMiss = { text: '', at: 0 };

/**
 * Venues with the text in their name, address or other details, searched on the phone. If it knows of none, it may have to
 * ask the server, and fails without an answer.
 */
export async function searchVenues(text: string, limit = 12, state?: string): Promise<VenueSummary[]> {
  const searched = text.trim().toLowerCase();
  const matches = ({ searchText }: ListedVenue) => searchText.includes(searched);

  directory ??= await loadOnce(loadDirectory);
  // On a bad signal, the venues that the phone knows are searched without waiting for changes.
  await withTimeLimit(updateDirectory(), UPDATE_PATIENCE_MS, 'venues').catch(() => {});
  const { venues } = directory;
  let found = (state ? venues.filter(liesIn(state)) : venues).filter(matches);
  if (found.length === 0 && searched && !state && !isKnownMiss(searched)) {
    found = (await loadOnce(fetchDirectory)).venues.filter(matches);
    if (found.length === 0) lastMiss = { text: searched, at: Date.now() };
  }
  return found.slice(0, limit).map(({ state, searchText, ...summary }) => summary);
}

/** The active venues, for a picker. */
export const venueChoices = (): Read<VenueSummary[]> => ({
  name: ['venues', 'all'],
  load: () => searchVenues('', Infinity),
});

/** The time zone as the server has it now. Null if the venue has none. */
export const venueTimeZone = (venueId: string): Read<string | null> => ({
  name: ['venues', 'time-zone', venueId],
  async load() {
    const { data } = await getDataClient()
      .from('venues')
      .select('time_zone')
      .eq('bubble_id', venueId)
      .maybeSingle()
      .throwOnError();
    return data?.time_zone ?? null;
  },
});

/** Call this after a refusal: what the phone knows of a venue is out of date. */
export function lookAgainAtVenues(): void {
  updating = { ...updating, since: 0 };
  changed('venues');
}

/** Takes over venues that were added, changed or closed meanwhile. Callers within a minute share one request. */
function updateDirectory(): Promise<void> {
  const now = Date.now();
  if (now - updating.since > UPDATED_EVERY_MS) {
    const done = fetchChanges(now).catch((error) =>
      console.warn('[Venues] Failed to ask for changes:', messageOf(error)),
    );
    updating = { since: now, done };
  }
  return updating.done;
}

async function fetchChanges(now: number): Promise<void> {
  const { changesAt, lastUpdated } = directory!;
  const since = new Date((changesAt ?? lastUpdated) - LATEST_SYNC_MS).toISOString();
  const changes = await allRows((from, to) =>
    getDataClient()
      .from('venues')
      .select(LISTED_COLUMNS)
      .gte('modified_date', since)
      .order('bubble_id')
      .range(from, to)
      .throwOnError(),
  );
  directory = { ...directory!, changesAt: now };
  listVenues(changes);
}

/** Replaces venues in the directory with rows that the server has just sent, so that a saved venue is found at once. */
export function listVenues(rows: readonly VenueRow[]): void {
  if (!directory) return;
  const renewed = new Set(rows.map(({ bubble_id }) => bubble_id));
  const kept = directory.venues.filter(({ id }) => !renewed.has(id));
  const open = rows.filter(({ active }) => active !== false).map(toListedVenue);
  const venues = [...kept, ...open].sort((a, b) => a.name.localeCompare(b.name));
  directory = { ...directory, venues };
  store(directory);
}

/** After a text that found nothing, a longer text with it can't find anything either. */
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
function loadOnce(load: () => Promise<Directory>): Promise<Directory> {
  loading ??= load()
    .then((loaded) => (directory = loaded))
    .finally(() => (loading = null));
  return loading;
}

async function loadDirectory(): Promise<Directory> {
  return (await readStored()) ?? fetchDirectory();
}

async function readStored(): Promise<Directory | null> {
  const stored = await readStoredJson<Directory>(STORAGE_KEY, '[Venues] Failed to load cache');
  const isFresh = Array.isArray(stored?.venues) && Date.now() - stored.lastUpdated < FRESH_FOR_MS;
  return isFresh ? stored : null;
}

function store(loaded: Directory): void {
  void storeJson(STORAGE_KEY, loaded, '[Venues] Failed to save cache');
}

async function fetchDirectory(): Promise<Directory> {
  const lastUpdated = Date.now();
  const rows = await allRows(async (from, to) => {
    const { data, error } = await getDataClient()
      .from('venues')
      .select(LISTED_COLUMNS)
      .not('active', 'is', false)
      .order('name')
      .order('bubble_id')
      .range(from, to);
    if (error) throw new Error(`Supabase venues query failed: ${error.message}`);
    return { data };
  });
  updating = { since: lastUpdated, done: Promise.resolve() };
  const loaded = { venues: rows.map(toListedVenue), lastUpdated };
  store(loaded);
  return loaded;
}

/** What `listVenues` needs to know. */
export const LISTED_COLUMNS =
  'bubble_id, name, full_address, street_address, city, zip_code, state, time_zone, division, type, report_group, main_poc_name, main_poc_phone, w3w, notes, active';

type VenueRow = Pick<
  Database['public']['Tables']['venues']['Row'],
  | 'bubble_id'
  | 'name'
  | 'full_address'
  | 'street_address'
  | 'city'
  | 'zip_code'
  | 'state'
  | 'time_zone'
  | 'division'
  | 'type'
  | 'report_group'
  | 'main_poc_name'
  | 'main_poc_phone'
  | 'w3w'
  | 'notes'
  | 'active'
>;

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
