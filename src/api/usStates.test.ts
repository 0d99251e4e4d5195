/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';

import { hushConsole } from '@/testing/hushConsole';

import { clearDataClient } from '../services/supabaseData';
import { backend, signIn } from '../testing/backend';

import {
  clearStatesCache,
  getAllStates,
  getStateById,
  getStateByNameOrAbbr,
  getStateDropdownOptions,
  initializeStatesCache,
  isStatesCacheReady,
  resolveStateDisplay,
  sortStatesPopularFirst,
} from './usStates';

/**
 * The same string as STORAGE_KEY in usStates.ts, which isn't exported, so the two must change
 * together. The tests use it to look at the stored copy directly.
 */
const KEY = 'sentrova_us_states_cache';
const DAY_MS = 24 * 60 * 60 * 1000;
const NOT_NOW = { kind: 'refuse', path: 'us_states', body: { message: 'Not now' } } as const;

beforeAll(async () => {
  hushConsole();
  await signIn('maya@sentrova.test');
});
beforeEach(() => clearStatesCache());

/**
 * Makes the stored copy look the given number of days old by rewriting lastUpdated alone; the
 * states in it stay as they were. It needs a copy in storage, so initializeStatesCache has to
 * succeed first.
 */
async function age(days: number): Promise<void> {
  const stored = JSON.parse((await AsyncStorage.getItem(KEY))!) as object;
  await AsyncStorage.setItem(KEY, JSON.stringify({ ...stored, lastUpdated: Date.now() - days * DAY_MS }));
}

test('states are found by id, abbreviation and name', async () => {
  // Nothing is loaded yet, so the text comes back trimmed but otherwise unchanged. The same value
  // gives "New York" once the index is built.
  expect(resolveStateDisplay(' NY ')).toBe('NY');
  await initializeStatesCache();
  const newJersey = getStateById('nj')!;
  expect(newJersey).toMatchObject({ name: 'New Jersey', timezones: ['America/New_York'] });
  expect(getStateById(newJersey.id)).toBe(newJersey);
  // getStateById tries the text as an id and then in upper case as an abbreviation. Names are
  // indexed in lower case, so a name finds nothing here.
  expect(getStateById('New Jersey')).toBeNull();
  expect(getStateByNameOrAbbr('new jersey')).toBe(newJersey);
  expect([newJersey.id, ' NY ', 'texas', ' Ontario ', '  ', null].map(resolveStateDisplay)).toEqual([
    'New Jersey',
    'New York',
    'Texas',
    'Ontario',
    '',
    '',
  ]);
  expect(getStateDropdownOptions()[0]).toEqual({ label: 'Alabama', value: 'Alabama' });
  const order = sortStatesPopularFirst(getAllStates()).map(({ abbreviation }) => abbreviation);
  expect(order.slice(0, 3)).toEqual(['NY', 'FL', 'CA']);
  // The twelve popular states fill places 0 to 11, with IL last. From place 12 on the rest follow
  // by name, so Alabama comes before Alaska.
  expect(order.slice(11, 14)).toEqual(['IL', 'AL', 'AK']);
});

test('what the server tells somebody who is signed out is not kept', async () => {
  clearDataClient();
  await expect(initializeStatesCache()).rejects.toThrow('Supabase states query failed');
  expect(await AsyncStorage.getItem(KEY)).toBeNull();
  await signIn('maya@sentrova.test');
});

test('the server is asked when the copy is 30 days old; an old copy is better than none', async () => {
  await backend.fault(NOT_NOW);
  await expect(initializeStatesCache()).rejects.toThrow('Supabase states query failed: Not now');
  expect(isStatesCacheReady()).toBe(false);

  await initializeStatesCache();
  await age(29);
  // This one refusal serves both calls below. The copy of 29 days is used without a request, which
  // leaves the refusal waiting for the call at 31 days. Had the first call asked the server, the
  // second would have got an answer and replaced the stored copy.
  await backend.fault(NOT_NOW);
  await initializeStatesCache();
  await age(31);
  const old = await AsyncStorage.getItem(KEY);
  await initializeStatesCache();
  expect(isStatesCacheReady()).toBe(true);
  expect(await AsyncStorage.getItem(KEY)).toBe(old);

  // The stored copy is still dated 31 days back, because falling back on it doesn't renew its
  // date. So this call asks again, and now the answer is written.
  await initializeStatesCache();
  expect(await AsyncStorage.getItem(KEY)).not.toBe(old);
});
