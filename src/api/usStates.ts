/*
 * Keeps the list of US states in memory for lookups that need no waiting, backed by a copy in
 * AsyncStorage and filled from the us_states table. initializeStatesCache picks the source: a
 * recent copy, else the server, else the old copy. Whichever it is, buildIndex turns it into the
 * module-wide index that the lookups read. Until that has happened the lookups warn and find
 * nothing rather than throw, so loading has to come first; the load function of usStates sees to
 * that itself.
 */
import AsyncStorage from '@react-native-async-storage/async-storage';

import { messageOf } from '../lib/text/errorText';
import type { Read } from '../services/data/reads';
import { readStoredJson, storeJson } from '../services/storedJson';
import { getDataClient } from '../services/supabaseData';

/**
 * One row of us_states with its nulls already replaced by empty strings and lists, so lookups can
 * change the case of a name or abbreviation without a null check.
 */
export interface UsState {
  /** The legacy id, by which other records name the state. */
  id: string;
  name: string;
  abbreviation: string;
  timezones: string[];
  metro: string[];
}

interface StoredStates {
  states: UsState[];
  /** In epoch milliseconds. */
  lastUpdated: number;
}

const STORAGE_KEY = 'sentrova_us_states_cache';
/**
 * Thirty days. A copy of exactly this age already counts as stale, since the comparison is strict.
 */
const FRESH_FOR_MS = 30 * 24 * 60 * 60 * 1000;

/** Where most of the firm's events take place, the busiest first. */
export const POPULAR_STATE_ABBRS = ['NY', 'FL', 'CA', 'NJ', 'TX', 'CT', 'PA', 'MD', 'VA', 'GA', 'TN', 'IL'];

/**
 * Null until the first load, and replaced as a whole by buildIndex. byKey holds each state under
 * its abbreviation in upper case and its name in lower case, so whoever searches it must convert
 * the text the same way.
 */
let index: { byId: Map<string, UsState>; byKey: Map<string, UsState> } | null = null;

/** Fails only if the states can't be loaded and the phone has no copy. */
export async function initializeStatesCache(forceRefresh = false): Promise<void> {
  // Read even when a refresh is forced, because the copy is also the fallback if the request
  // fails.
  const stored = await readStored();
  if (stored && !forceRefresh && Date.now() - stored.lastUpdated < FRESH_FOR_MS) {
    console.log('[States] Using cached states from', new Date(stored.lastUpdated).toISOString());
    buildIndex(stored.states);
    return;
  }
  console.log('[States] Cache is stale or missing, fetching fresh data...');
  try {
    const states = await fetchStates();
    // The index is set before the copy is written, so lookups work without waiting for storage.
    buildIndex(states);
    await store({ states, lastUpdated: Date.now() });
  } catch (error) {
    // A copy of any age will do here. Its lastUpdated isn't touched, so the next call tries the
    // server again.
    if (!stored) throw error;
    console.warn('[States] Fetch failed, using stale cache as fallback');
    buildIndex(stored.states);
  }
}

async function fetchStates(): Promise<UsState[]> {
  const { data, error } = await getDataClient()
    .from('us_states')
    .select('bubble_id, name, abbreviation, timezones, metro');
  if (error) throw new Error(`Supabase states query failed: ${error.message}`);
  // People who aren't signed in any more get an empty answer.
  if (data.length === 0) throw new Error('Supabase states query failed: no states');
  // A null bubble_id becomes an empty id, which buildIndex leaves out of byId.
  return data.map((row) => ({
    id: row.bubble_id ?? '',
    name: row.name ?? '',
    abbreviation: row.abbreviation ?? '',
    timezones: row.timezones ?? [],
    metro: row.metro ?? [],
  }));
}

/**
 * Anything without a list of states counts as no copy. A copy that only lacks its date gets 0,
 * which makes it stale but still usable as a fallback.
 */
async function readStored(): Promise<StoredStates | null> {
  const failure = '[States] Failed to load cache from storage';
  const stored = await readStoredJson<Partial<StoredStates>>(STORAGE_KEY, failure);
  return Array.isArray(stored?.states)
    ? { states: stored.states, lastUpdated: stored.lastUpdated ?? 0 }
    : null;
}

function store(states: StoredStates): Promise<void> {
  return storeJson(STORAGE_KEY, states, '[States] Failed to save cache to storage');
}

/**
 * Memory is emptied at once, before the wait for storage. If the removal fails, that is only
 * logged and the caller sees no error.
 */
export async function clearStatesCache(): Promise<void> {
  index = null;
  try {
    await AsyncStorage.removeItem(STORAGE_KEY);
    console.log('[States] Cache cleared');
  } catch (error) {
    console.warn('[States] Failed to clear cache:', messageOf(error));
  }
}

function buildIndex(states: UsState[]): void {
  const byId = new Map<string, UsState>();
  const byKey = new Map<string, UsState>();
  for (const state of states) {
    // A state without an id can be found by name or abbreviation only, and is missing from
    // getAllStates, which reads byId.
    if (state.id) byId.set(state.id, state);
    byKey.set(state.abbreviation.toUpperCase(), state);
    byKey.set(state.name.toLowerCase(), state);
  }
  index = { byId, byKey };
}

function readyIndex() {
  if (!index) console.warn('[States] Cache not initialized, call initializeStatesCache first');
  return index;
}

export function isStatesCacheReady(): boolean {
  // Looks at byId, so an index in which no state has an id counts as not ready.
  return index !== null && index.byId.size > 0;
}

export function getAllStates(): UsState[] {
  // A new array each time, which callers may sort freely. The state objects in it are shared with
  // the index.
  return [...(readyIndex()?.byId.values() ?? [])];
}

/** All states. Loads them if the start of the app hasn't done so yet. */
export const usStates = (): Read<UsState[]> => ({
  name: ['states'],
  async load() {
    if (!isStatesCacheReady()) await initializeStatesCache();
    return getAllStates();
  },
});

/** Also takes an abbreviation. */
export function getStateById(id: string): UsState | null {
  // The exact id wins; only then is the text tried as an abbreviation, so "nj" is looked up as
  // "NJ".
  const ready = readyIndex();
  return ready?.byId.get(id) ?? ready?.byKey.get(id.toUpperCase()) ?? null;
}

export function getStateNameById(id: string): string {
  return getStateById(id)?.name ?? '';
}

export function getStateByNameOrAbbr(text: string): UsState | null {
  const ready = readyIndex();
  // Upper case matches abbreviations and lower case matches names, so "new jersey" misses as "NEW
  // JERSEY" and is found on the second try.
  return ready?.byKey.get(text.toUpperCase()) ?? ready?.byKey.get(text.toLowerCase()) ?? null;
}

/** The name of a state that a record holds as an id, an abbreviation or a name. Any other text is returned as it is. */
export function resolveStateDisplay(value: string | null | undefined): string {
  const text = value?.trim();
  if (!text) return '';
  // With || an empty name counts as not found as well. "texas" is neither an id nor an
  // abbreviation, so the second lookup gives "Texas"; "Ontario" fails both and is returned itself.
  return getStateNameById(text) || getStateByNameOrAbbr(text)?.name || text;
}

/**
 * The value is the name too, not the id, so a form that uses these options holds a name.
 */
export function getStateDropdownOptions(): { label: string; value: string }[] {
  return getAllStates()
    .sort(byName)
    .map(({ name }) => ({ label: name, value: name }));
}

export function sortStatesPopularFirst(states: UsState[]): UsState[] {
  // NY ranks 0 and IL 11. States outside the list share rank 12, so among them the name decides.
  const rank = ({ abbreviation }: UsState) => {
    const place = POPULAR_STATE_ABBRS.indexOf(abbreviation);
    return place === -1 ? POPULAR_STATE_ABBRS.length : place;
  };
  // Sorts a copy, because sort works in place and would reorder the caller's array.
  return [...states].sort((a, b) => rank(a) - rank(b) || byName(a, b));
}

function byName(a: UsState, b: UsState): number {
  return a.name.localeCompare(b.name);
}
