/** @jest-environment ./src/testing/withBackend.ts */
import { backend } from '@/testing/backend';
import { signInWithPassword } from '@/api/session/signIn';

import { getTopVenues, parseStateFromVenueName, seedVenueEventCounts } from './venueCounts';

const service = backend.serviceClient();
const WEEK_MS = 7 * 24 * 60 * 60 * 1000;

beforeAll(() => signInWithPassword('maya@sentrova.test', 'night-shift'));

test('any phone brings the counts up to date, once a week', async () => {
  const { data: venues } = await service.from('venues').select('bubble_id, name').order('name').limit(2);
  const [busy, quiet] = venues!.map(({ bubble_id }) => bubble_id as string);
  // More than one page of the legacy service.
  const events = Array.from({ length: 130 }, (_, index) => ({
    bubble_id: `counted-${index}`,
    venue: index < 120 ? busy : quiet,
  }));
  await service.from('events').insert(events).throwOnError();
  const countOf = async (venue?: string) =>
    (await getTopVenues()).find(({ venueId }) => venueId === venue)?.eventCount;

  await seedVenueEventCounts();
  expect((await getTopVenues(1))[0]).toMatchObject({
    venueId: busy,
    stateAbbr: venues![0]!.name.slice(0, 2),
  });
  const counted = (await countOf(quiet))!;
  expect(counted).toBeGreaterThanOrEqual(10);

  await service.from('events').insert({ bubble_id: 'one-more', venue: quiet }).throwOnError();
  await seedVenueEventCounts();
  expect(await countOf(quiet)).toBe(counted);
  const last_seeded_at = new Date(Date.now() - WEEK_MS).toISOString();
  await service.from('venue_event_counts').update({ last_seeded_at }).neq('venue_id', '').throwOnError();
  await seedVenueEventCounts();
  expect(await countOf(quiet)).toBe(counted + 1);
});

test('a phone can make up no counts', async () => {
  const maya = await backend.signedIn('maya@sentrova.test');
  const [top] = await getTopVenues(1);
  const p_records = [
    { venue_id: top!.venueId, event_count: 9_999 },
    { venue_id: 'none', venue_name: 'None', event_count: 1 },
  ];
  await maya.rpc('upsert_venue_event_counts_bulk', { p_records }).throwOnError();
  const after = await getTopVenues();
  expect(after[0]).toEqual(top);
  expect(after.map(({ venueId }) => venueId)).not.toContain('none');
});

test.each([
  ['NY / Palisade Stadium', 'NY'],
  ['ny / Palisade Stadium', ''],
  ['New York / Palisade Stadium', ''],
  ['NY/Palisade Stadium', ''],
  ['NY', ''],
])('the state in %j is %j', (name, state) => expect(parseStateFromVenueName(name)).toBe(state));
