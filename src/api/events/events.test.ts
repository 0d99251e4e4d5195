/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';

import { eventFacts } from './facts';

const service = backend.serviceClient();
const ADAK = 'America/Adak';
const MALTA = 'Europe/Malta';

// `eventFacts` reads through the signed-in client, whereas the rows are written through the
// service client.
beforeAll(() => signIn('maya@sentrova.test'));

test.each([
  ["the venue's zone", MALTA, ADAK, MALTA],
  ["the event's own where the venue has none", null, ADAK, ADAK],
  ['none', null, null, null],
])('an event is told in %s, here and in the database', async (_, venueZone, ownZone, zone) => {
  // Upserting by `bubble_id` lets the cases reuse the same two rows, each overwriting both zones,
  // even with null.
  const at = async (table: 'venues' | 'events', key: string, row: object) => {
    await service
      .from(table)
      .upsert({ bubble_id: key, ...row }, { onConflict: 'bubble_id' })
      .throwOnError();
  };
  const full_address = '{"address":"1 Main St","lat":40.7,"lng":-74}';
  // The venue goes first, because the event refers to it by foreign key.
  await at('venues', 'field', { name: 'Field', time_zone: venueZone, full_address });
  await at('events', 'fair', { event_name: 'Fair ', venue: 'field', time_zone: ownZone });
  const event = (await eventFacts(['fair', null])).get('fair')!;
  expect(event).toMatchObject({ venueAddress: '1 Main St', venuePin: { lat: 40.7, lng: -74 } });
  expect(event).toMatchObject({ eventName: 'Fair', venueName: 'Field', timeZone: zone });
  // The database function has to agree with `zoneOfEvent`, or the two sides would show different
  // days.
  const { data } = await service.rpc('event_zone', { event_key: 'fair' });
  expect(data).toBe(zone);
});

test('an event is found by either of its ids, and what is no event is missing', async () => {
  const { data } = await service.from('events').insert({ bubble_id: 'gala' }).select('id').single();
  const facts = await eventFacts(['gala', data!.id, 'nothing']);
  expect(facts.get(data!.id)).toMatchObject({ eventId: 'gala', hostedId: data!.id, eventName: null });
  // The row is found twice, once by each id. The later result replaces the earlier one under both
  // keys, so both lead to the same object.
  expect(facts.get('gala')).toBe(facts.get(data!.id));
  expect(facts.get('nothing')).toBeUndefined();
});
