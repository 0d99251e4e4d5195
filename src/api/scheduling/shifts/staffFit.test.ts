/** @jest-environment ./src/testing/withBackend.ts */
import { fetchOpenShiftsPage } from '@/api/marketplace/openShifts';
import { backend, signIn } from '@/testing/backend';
import { HANA } from '@/testing/people';
import { setShifts } from '@/testing/shifts';

import { hindrancesOf } from './staffFit';

const service = backend.serviceClient();
const hana = { id: HANA, name: 'Hana Wells' };
const change = (fields: object) =>
  service.from('users').update(fields).eq('bubble_user_id', HANA).throwOnError();

test.each([
  ['Dispatcher', ['EMT', 'Dispatcher'], true],
  ['RIDARU', [], true],
  ['Operations', null, false],
])('%s, with %j, may work as a dispatcher: %s', async (primary_role, approved_roles, isFit) => {
  await setShifts({ bubble_id: 'desk', type: 'RIDARU' });
  await change({ primary_role, approved_roles });
  await signIn('hana@sentrova.test');
  expect((await fetchOpenShiftsPage()).shifts).toHaveLength(isFit ? 1 : 0);
  expect(await hindrancesOf(hana, { shiftType: 'RIDARU' })).toEqual(
    isFit ? [] : ["Hana Wells isn't approved as RIDARU."],
  );
});

test.each([
  ['at home', { event: 'NY' }, null, ''],
  ['where no state is known', {}, null, ''],
  ['in another state', { event: 'NJ' }, null, 'New Jersey'],
  ['in a state of their regions', { event: 'New Jersey' }, ['NJ'], ''],
  ['at a venue in another state than the event', { event: 'NY', venue: 'NJ' }, ['CT'], 'New Jersey'],
])('authorized %s', async (_, { event, venue }: Record<string, string>, authorized_regions, missing) => {
  await setShifts();
  await change({ authorized_regions });
  const place = { bubble_id: 'hall', name: 'Guild Hall', state: venue ?? null };
  await service.from('venues').upsert(place, { onConflict: 'bubble_id' }).throwOnError();
  const where = { state: event ?? null, venue: 'hall' };
  await service.from('events').update(where).eq('bubble_id', 'fair').throwOnError();
  await signIn('sofia@sentrova.test');
  expect(await hindrancesOf(hana, { eventId: 'fair' })).toEqual(
    missing ? [`Hana Wells isn't authorized in ${missing}.`] : [],
  );
});

test('of whoever was hired without a state, nobody says that they may not work in one', async () => {
  await setShifts();
  await change({ home_state_id: null, authorized_states: [], authorized_regions: null });
  await service.from('events').update({ state: 'NY', venue: null }).eq('bubble_id', 'fair').throwOnError();
  await signIn('sofia@sentrova.test');
  expect(await hindrancesOf(hana, { eventId: 'fair' })).toEqual([
    'Hana Wells has no authorized regions yet.',
  ]);
});
