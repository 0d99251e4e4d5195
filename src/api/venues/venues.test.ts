/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';

import { geocodeSearch, isInTown } from './addressSearch';
import { searchVenues } from './directory';
import {
  createVenue,
  managedVenue,
  managedVenues,
  parseVenueRecipients,
  updateVenue,
  type VenueInput,
  type VenuePin,
} from './managed';
import {
  addVenueAuthorizedUser,
  authorizedPeople,
  removeVenueAuthorizedUser,
  venueRestriction,
} from './restriction';

const KESTREL_TOWER = '1710000000000x000000000000000005';
const TIDEWATER_HALL = '1710000000000x000000000000000001';

const service = backend.serviceClient();
beforeEach(() => signIn('sofia@sentrova.test'));

const NEW: VenueInput = {
  name: 'CO / Mint Yard',
  streetAddress: '12 Old Mint Street',
  city: 'Denver',
  state: 'CO',
  zipCode: '80202',
  w3w: '',
  type: 'Arena',
  division: 'Halvoric',
  mainPocName: '',
  mainPocPhone: '',
  notes: '',
  active: true,
  isRestricted: false,
  reportRecipients: ['ops@example.com'],
};

test('a new venue is there once, in its state’s time zone, and pickers find it at once', async () => {
  expect(await searchVenues('mint yard')).toEqual([]);
  const pin = { address: '12 Old Mint Street', lat: 39.7, lng: -105 };
  const venue = { ...NEW, name: 'CO / The Mint Yard' };
  const created = await createVenue('local_venue_1', venue, pin);
  // The venue is sent again, as after a lost answer.
  expect(await createVenue('local_venue_1', venue, pin)).toEqual(created);
  expect(created).toEqual({ id: 'local_venue_1', name: 'CO / The Mint Yard', timeZone: 'America/Denver' });
  expect(await searchVenues('mint yard')).toEqual([
    expect.objectContaining({ name: 'CO / The Mint Yard', latitude: 39.7, timeZone: 'America/Denver' }),
  ]);
  const { data } = await service.from('venues').select().eq('bubble_id', 'local_venue_1').single();
  expect(data).toMatchObject({ created_by: expect.stringMatching(/x0+5$/), notes: null });
  expect(data.report_recipients).toEqual([{ email: 'ops@example.com' }]);

  await updateVenue('local_venue_1', { active: false });
  expect(await searchVenues('mint yard')).toEqual([]);
});

test('in a state with two time zones, a venue has the one in which its pin lies', async () => {
  const at = (lat: number, lng: number) => ({ address: '', lat, lng });
  const [elPaso, austin, knoxville] = [at(31.76, -106.49), at(30.26, -97.72), at(35.96, -83.92)];
  const make = (id: string, state: string, pin: VenuePin | null) => createVenue(id, { ...NEW, state }, pin);
  const [denver, chicago, newYork] = ['America/Denver', 'America/Chicago', 'America/New_York'];
  expect(await make('local_venue_3', 'TX', null)).toMatchObject({ timeZone: chicago });
  expect(await make('local_venue_4', 'TX', elPaso)).toMatchObject({ timeZone: denver });
  const change = (changes: Partial<VenueInput>, pin?: VenuePin | null) =>
    updateVenue('local_venue_4', changes, pin);
  expect(await change({ notes: 'By the river' })).toBe(denver);
  expect(await change({}, null)).toBe(denver);
  expect(await change({}, austin)).toBe(chicago);
  expect(await change({ state: 'TN' }, knoxville)).toBe(newYork);
  expect(await change({ state: 'TN' }, at(36.16, -86.78))).toBe(chicago);
  expect(await change({ state: 'FL' }, null)).toBe(newYork);
  expect(await change({}, at(30.42, -87.22))).toBe(chicago);

  // Elsewhere a zone that the firm has set stays, wherever the pin goes.
  await change({ state: 'AZ' }, at(33.45, -112.07));
  await service.from('venues').update({ time_zone: denver }).eq('bubble_id', 'local_venue_4').throwOnError();
  expect(await change({}, at(36.15, -109.55))).toBe(denver);
});

test('what two schedulers change in one venue both stays, and nobody else changes it', async () => {
  await updateVenue(TIDEWATER_HALL, { mainPocName: 'Nora Quill' });
  await signIn('marcus@sentrova.test');
  await updateVenue(TIDEWATER_HALL, { notes: '' });
  expect(await managedVenue(TIDEWATER_HALL).load()).toMatchObject({ mainPocName: 'Nora Quill', notes: '' });
  const { data } = await service
    .from('venues')
    .select('full_address')
    .eq('bubble_id', TIDEWATER_HALL)
    .single();
  expect(JSON.parse(data!.full_address)).toMatchObject({ lat: 40.7009 });

  await signIn('maya@sentrova.test');
  await expect(updateVenue(TIDEWATER_HALL, { notes: 'x' })).rejects.toThrow(
    'Venue not found or update blocked',
  );
  await expect(createVenue('local_venue_2', NEW, null)).rejects.toMatchObject({ code: '42501' });
});

test('schedulers see all venues, however many there are, with their states', async () => {
  const many = Array.from({ length: 1100 }, (_, index) => ({
    bubble_id: `v${index}`,
    name: `Hall ${index}`,
  }));
  await service.from('venues').insert(many).throwOnError();
  const venues = await managedVenues().load();
  await service.from('venues').delete().like('bubble_id', 'v%').throwOnError();
  expect(venues.length).toBeGreaterThan(1100);
  expect(venues.find(({ id }) => id === KESTREL_TOWER)).toMatchObject({
    stateLabel: 'NY',
    isRestricted: true,
  });
});

test('schedulers let people into a restricted venue, and take them off again', async () => {
  const names = async () => (await venueRestriction(KESTREL_TOWER).load())?.staff.map(({ name }) => name);
  expect(await names()).toEqual(['Grace Lin', 'Maya Torres', 'Owen Reid']);
  expect(await venueRestriction(TIDEWATER_HALL).load()).toBeNull();

  const { data } = await service.from('chat_users').select('id').eq('full_name', 'Hana Wells').single();
  const hana = data?.id as string;
  await addVenueAuthorizedUser(KESTREL_TOWER, hana);
  await addVenueAuthorizedUser(KESTREL_TOWER, hana);
  expect((await authorizedPeople(KESTREL_TOWER).load())[0]).toMatchObject({
    displayName: 'Hana Wells',
    email: 'hana@sentrova.test',
  });
  await signIn('maya@sentrova.test');
  await expect(addVenueAuthorizedUser(KESTREL_TOWER, hana)).rejects.toMatchObject({ code: '42501' });
  await removeVenueAuthorizedUser(KESTREL_TOWER, hana);
  expect(await names()).toContain('Hana Wells');
  await signIn('sofia@sentrova.test');
  await removeVenueAuthorizedUser(KESTREL_TOWER, hana);
  expect(await names()).not.toContain('Hana Wells');
});

test.each([
  [
    '48 larkspur ave',
    { primary: '48 Larkspur Avenue', streetAddress: '48 Larkspur Avenue', city: 'Denver', zipCode: '80205' },
  ],
  [
    'tidewater brooklyn',
    { primary: 'Tidewater Hall', streetAddress: '41 Ropewalk Street', city: 'Brooklyn' },
  ],
  ['austin', { primary: 'Saddlemaker Street', stateAbbreviation: 'TX', stateName: 'Texas', country: 'us' }],
])('an address is found by "%s"', async (text, place) => {
  expect((await geocodeSearch(text))[0]).toMatchObject(place);
});

test('the search for addresses is for staff, and finds no more than is asked for', async () => {
  expect(await geocodeSearch('denver', { limit: 1, types: 'place' })).toEqual([
    expect.objectContaining({ primary: 'Denver', city: '', secondary: 'CO, us' }),
  ]);
  expect(await geocodeSearch(' ')).toEqual([]);
  await signIn('vera@sentrova.test');
  await expect(geocodeSearch('denver')).rejects.toThrow("You don't have permission to do this");
});

test.each([
  [{ city: 'Las Vegas', state: 'NV', zipCode: '89109-1234' }, true],
  // The town's name may be another one in the map's words, as long as the zip code is right.
  [{ city: 'Paradise', state: 'NV', zipCode: ' 89109' }, true],
  [{ city: 'Las Vegas', state: 'NV', zipCode: '89101' }, false],
  [{ city: ' las vegas', state: 'nv', zipCode: '' }, true],
  [{ city: 'Las Vegas', state: 'NM', zipCode: '' }, false],
  [{ city: 'Reno', state: 'NV', zipCode: '' }, false],
])('the map’s answer in Las Vegas, NV 89109 is the place of %j: %s', (address, is) => {
  expect(isInTown({ city: 'Las Vegas', stateAbbreviation: 'NV', zipCode: '89109' }, address)).toBe(is);
});

test('report recipients are read in either form', () => {
  const stored = ['a@x.org', { email: 'b@x.org' }, { email: 'no address' }, 7, null, 'c'];
  expect(parseVenueRecipients(stored)).toEqual(['a@x.org', 'b@x.org']);
  expect(parseVenueRecipients('a@x.org')).toEqual([]);
});
