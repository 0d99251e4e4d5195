import type { Database } from '@sentrova/api';

import { messageOf } from '@/lib/text/errorText';
import { allRows } from '@/services/data/allRows';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { getStateById, initializeStatesCache, isStatesCacheReady } from '../usStates';

import { LISTED_COLUMNS, listVenues } from './directory';

/** Where a venue lies on the map. */
export interface VenuePin {
  address: string;
  lat: number;
  lng: number;
}

/** What schedulers keep of a venue. */
export interface VenueInput {
  name: string;
  streetAddress: string;
  city: string;
  /** A state's abbreviation; older venues have its legacy id. */
  state: string;
  zipCode: string;
  w3w: string;
  type: string;
  division: string;
  mainPocName: string;
  mainPocPhone: string;
  notes: string;
  /** Pickers hide venues that aren't active. */
  active: boolean;
  /** Only people on the venue's list see and claim its open shifts. */
  isRestricted: boolean;
  /** Mail addresses that are suggested for the reports of events at the venue. */
  reportRecipients: string[];
}

export interface ManagedVenue extends VenueInput {
  /** The legacy id. */
  id: string;
}

export interface ListedVenue extends ManagedVenue {
  stateLabel: string;
  /** What the list is searched by, in lower case. */
  searchText: string;
}

const COLUMNS =
  'bubble_id, name, street_address, city, state, zip_code, w3w, type, division, main_poc_name, main_poc_phone, notes, active, is_restricted, report_recipients';

export const managedVenues = (): Read<ListedVenue[]> => ({
  name: ['venues', 'managed'],
  load: fetchAllManagedVenues,
});

/** Null if there is no such venue. */
export const managedVenue = (venueId: string): Read<ManagedVenue | null> => ({
  name: ['venues', venueId, 'managed'],
  async load() {
    const [{ data }] = await Promise.all([
      getDataClient().from('venues').select(COLUMNS).eq('bubble_id', venueId).maybeSingle().throwOnError(),
      knowStates(),
    ]);
    return data && rowToManagedVenue(data);
  },
});

export async function fetchAllManagedVenues(): Promise<ListedVenue[]> {
  const [rows] = await Promise.all([
    allRows((from, to) =>
      getDataClient()
        .from('venues')
        .select(COLUMNS)
        .order('name')
        .order('bubble_id')
        .range(from, to)
        .throwOnError(),
    ),
    knowStates(),
  ]);
  return rows.map((row) => {
    const venue = rowToManagedVenue(row);
    const { name, city, streetAddress, zipCode } = venue;
    const state = isStatesCacheReady() ? getStateById(venue.state) : null;
    const stateLabel = state?.abbreviation || state?.name || '';
    const searchText = [name, city, stateLabel, streetAddress, zipCode].join(' ').toLowerCase();
    return { ...venue, stateLabel, searchText };
  });
}

/** Loads the states. Without them, venues only lack the state's name. */
async function knowStates(): Promise<void> {
  if (isStatesCacheReady()) return;
  await initializeStatesCache().catch((error) => console.warn('[Venues] No states:', messageOf(error)));
}

type Row = Database['public']['Tables']['venues']['Row'];

/** Where each field is stored. */
const COLUMN_OF = {
  name: 'name',
  streetAddress: 'street_address',
  city: 'city',
  state: 'state',
  zipCode: 'zip_code',
  w3w: 'w3w',
  type: 'type',
  division: 'division',
  mainPocName: 'main_poc_name',
  mainPocPhone: 'main_poc_phone',
  notes: 'notes',
  active: 'active',
  isRestricted: 'is_restricted',
  reportRecipients: 'report_recipients',
} as const satisfies Record<keyof VenueInput, keyof Row>;

type ManagedRow = Pick<Row, 'bubble_id' | (typeof COLUMN_OF)[keyof VenueInput]>;

function rowToManagedVenue(row: ManagedRow): ManagedVenue {
  return {
    id: row.bubble_id,
    name: row.name ?? '',
    streetAddress: row.street_address ?? '',
    city: row.city ?? '',
    state: row.state ?? '',
    zipCode: row.zip_code ?? '',
    w3w: row.w3w ?? '',
    type: row.type ?? '',
    division: row.division ?? '',
    mainPocName: row.main_poc_name ?? '',
    mainPocPhone: row.main_poc_phone ?? '',
    notes: row.notes ?? '',
    active: row.active !== false,
    isRestricted: row.is_restricted === true,
    reportRecipients: parseVenueRecipients(row.report_recipients),
  };
}

/** Older venues hold bare addresses, newer ones records with an address in them. */
export function parseVenueRecipients(stored: unknown): string[] {
  if (!Array.isArray(stored)) return [];
  return stored
    .map((entry: unknown) => (entry as { email?: unknown } | null)?.email ?? entry)
    .filter((address): address is string => typeof address === 'string' && address.includes('@'));
}

/** Returns the zone that the server gave the venue. A venue with the same `id` (`newLocalId('venue')`) stays as it is. */
export async function createVenue(
  id: string,
  venue: VenueInput,
  pin: VenuePin | null,
): Promise<{ id: string; name: string; timeZone: string | null }> {
  const venues = () => getDataClient().from('venues');
  await venues()
    .upsert({ bubble_id: id, ...toRow(venue, pin) }, { onConflict: 'bubble_id', ignoreDuplicates: true })
    .throwOnError();
  const { data } = await venues().select(LISTED_COLUMNS).eq('bubble_id', id).single().throwOnError();
  tell([data]);
  return { id: data.bubble_id, name: data.name ?? '', timeZone: data.time_zone };
}

/**
 * Changes only the given fields. Without `pin` the venue keeps its place on the map, and null removes it. Returns the
 * venue's zone, which the server changes with its state and its place on the map.
 */
export async function updateVenue(
  id: string,
  changes: Partial<VenueInput>,
  pin?: VenuePin | null,
): Promise<string | null> {
  const { data } = await getDataClient()
    .from('venues')
    .update({ ...toRow(changes, pin), modified_date: new Date().toISOString() })
    .eq('bubble_id', id)
    .select(LISTED_COLUMNS)
    .throwOnError();
  if (data.length === 0) {
    throw new Error('Venue not found or update blocked — check scheduling permissions.');
  }
  tell(data);
  return data[0]!.time_zone;
}

function tell(rows: Parameters<typeof listVenues>[0]): void {
  listVenues(rows);
  changed('venues');
  // Events show their venue's address and time zone.
  changed('events');
}

/** An empty text is stored as none. */
function toRow(venue: Partial<VenueInput>, pin: VenuePin | null | undefined): Partial<Row> {
  const fields = Object.entries(COLUMN_OF).map(([field, column]) => {
    const value = venue[field as keyof VenueInput];
    return [column, typeof value === 'string' ? value.trim() || null : value];
  });
  return {
    ...Object.fromEntries(fields),
    report_recipients: venue.reportRecipients?.map((email) => ({ email })),
    full_address: pin && JSON.stringify(pin),
  };
}
