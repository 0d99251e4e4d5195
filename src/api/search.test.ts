/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { waitFor } from '@testing-library/react-native';

import * as data from '../services/supabaseData';
import { backend, signIn } from '../testing/backend';

import { fetchEvents } from './events/search';
import { searchProjects } from './projects/search';
import { searchStaff } from './staff';
import * as usStates from './usStates';
import type * as Venues from './venues/directory';

const service = backend.serviceClient();

/** The venues module as it is right after the app has started. */
function startVenues(): typeof Venues {
  let venues!: typeof Venues;
  jest.isolateModules(() => {
    jest.doMock('@react-native-async-storage/async-storage', () => AsyncStorage);
    jest.doMock('../services/supabaseData', () => data);
    jest.doMock('./usStates', () => usStates);
    // eslint-disable-next-line @typescript-eslint/no-require-imports -- a module of its own for each start
    venues = require('./venues/directory');
  });
  return venues;
}

beforeAll(() => signIn('sofia@sentrova.test'));
afterEach(() => backend.liftFaults());

test('typed text only ever matches as text', async () => {
  const names = ['Gala, "Spring" (day 1.5)', '100% Rock_Fest*', 'C:\\Stage', "O'Hara [main] {x|y}^$+?"];
  await service
    .from('events')
    .insert(names.map((event_name, index) => ({ bubble_id: `odd-${index}`, event_name })));
  const find = async (search: string) => (await fetchEvents({ search })).map(({ eventName }) => eventName);

  for (const name of names) expect(await find(` ${name.toUpperCase()} `)).toEqual([name]);
  const wildcards = ['Gala% "', 'Rock.Fest', 'Rock%Fest', '*Rock', 'x),id.not.is.null,or(a.eq.b', '\\'];
  expect(await Promise.all(wildcards.map(find))).toEqual([[], [], [], [], [], ['C:\\Stage']]);
  expect(await searchStaff('maya,"')).toEqual([]);
});

test('events are listed from the last to start, without those that ended when asked', async () => {
  const all = await fetchEvents();
  const upcoming = await fetchEvents({ search: ' ', endsAfter: new Date() });
  expect(all[0]?.eventName).toBe('Prairie Wind Weekender');
  expect(all.map(({ eventName }) => eventName)).toContain('Orchard Cup');
  expect(upcoming.map(({ eventName }) => eventName)).toContain('Ironbridge Tip-Off Classic');
  expect(upcoming.map(({ eventName }) => eventName)).not.toContain('Orchard Cup');
});

test('a whole number finds that project, anything else is a part of a name', async () => {
  const find = async (text: string) => (await searchProjects(text)).map((row) => row.project_name);
  expect(await find('1042')).toEqual(['Harbor Half Marathon']);
  expect(await find('01042')).toEqual([]);
  expect(await find('104')).toEqual([]);
  expect((await find('il-1044')).concat(await find('NY-1044'))).toEqual(['Prairie Wind Weekender']);
  expect((await find('kestrel')).concat(await find('jazz'))).toEqual([
    'Late Show Season 9',
    'Lantern Park Jazz Nights',
  ]);
});

test('staff are found by either name, but not without a legacy user id', async () => {
  const { data } = await service.from('chat_users').select('id').eq('full_name', 'Owen Reid').single();
  expect(await searchStaff('en re')).toEqual([
    {
      id: expect.stringMatching(/x0+2$/),
      chatUserId: data?.id,
      name: 'Owen Reid',
      role: 'Paramedic',
      email: 'owen@sentrova.test',
    },
  ]);
  await service
    .from('chat_users')
    .update({ bubble_user_id: null })
    .eq('full_name', 'Uma Fields')
    .throwOnError();
  expect(await searchStaff('Uma')).toEqual([]);
});

test('venues are searched on the phone, and asked for again when none is found', async () => {
  const { searchVenues } = startVenues();
  expect(await searchVenues('  DOCK 3 ')).toEqual([
    {
      id: '1710000000000x000000000000000002',
      name: 'NY / Ironbridge Arena',
      address: '900 Trestle Avenue, Queens, NY 11101',
      latitude: 40.7447,
      longitude: -73.9485,
      timeZone: 'America/New_York',
    },
  ]);
  expect(await searchVenues('dockside')).toEqual([]);
  expect(await searchVenues('', 3)).toHaveLength(3);

  const added = {
    bubble_id: 'new',
    name: 'CO / Ridge Bowl',
    street_address: '1 Ridge Rd',
    city: 'Denver',
    state: 'CO',
  };
  await service.from('venues').insert(added).throwOnError();
  expect(await searchVenues('ridge bowl')).toMatchObject([
    { id: 'new', address: '1 Ridge Rd, Denver', timeZone: 'America/Denver' },
  ]);

  // After a start, the phone has the venues that it has stored, and loads what has changed since.
  await service
    .from('venues')
    .insert({ ...added, bubble_id: 'newer', name: 'CO / Ridge Hall' })
    .throwOnError();
  await service.from('venues').update({ active: false }).eq('bubble_id', 'new').throwOnError();
  const started = startVenues();
  // The search doesn't wait long for the server, so it may miss the changes at first.
  await waitFor(async () =>
    expect(await started.searchVenues('co / ridge')).toMatchObject([{ id: 'newer' }]),
  );

  await backend.fault({ kind: 'refuse', path: 'venues', times: null, body: { message: 'Not now' } });
  expect(await startVenues().searchVenues('co / ridge')).toHaveLength(1);
  await AsyncStorage.clear();
  await expect(startVenues().searchVenues('ridge')).rejects.toThrow('Supabase venues query failed: Not now');
});

test('a state admits its own venues only, once the states are known', async () => {
  const { searchVenues } = startVenues();
  const find = async (state: string) => (await searchVenues('', 20, state)).map(({ name }) => name);
  expect(await find('pa')).toContain('NJ / Palisade Stadium');

  await usStates.initializeStatesCache();
  const inPennsylvania = ['PA / Foundry Row Convention Center'];
  expect(await Promise.all(['pa', 'PENNSYLVANIA'].map(find))).toEqual([inPennsylvania, inPennsylvania]);
});
