/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { MAYA } from '@/testing/people';

import { duplicateShifts, newCopiesId, previewDuplicateRanges } from './duplication';
import { publishShifts, unpublishShifts } from './publishing';

const service = backend.serviceClient();

beforeAll(async () => {
  await service
    .from('events')
    .insert([
      {
        bubble_id: 'fair',
        event_name: 'Autumn Fair',
        time_zone: 'America/New_York',
        start_date: '2026-10-31T12:00:00Z',
        end_date: '2026-11-01T23:00:00Z',
      },
      { bubble_id: 'nowhere', event_name: 'Nowhere', time_zone: null },
    ])
    .throwOnError();
  await signIn('sofia@sentrova.test');
});
beforeEach(async () => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
});

async function addShift(bubble_id: string, fields: Record<string, unknown> = {}) {
  const times = { shift_start_date: '2026-10-31T14:00:00Z', shift_end_date: '2026-10-31T22:30:00Z' };
  await service
    .from('shifts')
    .insert({ bubble_id, event: 'fair', type: 'EMT', ...times, ...fields })
    .throwOnError();
}

async function read(ids: string[]) {
  const { data } = await service
    .from('shifts')
    .select()
    .in('bubble_id', ids)
    .order('bubble_id')
    .throwOnError();
  return data!;
}

test('drafts are published to their provider or to all, and taken back until somebody works them', async () => {
  const ahead = { shift_start_date: '2099-10-31T14:00:00Z', shift_end_date: '2099-10-31T22:30:00Z' };
  await addShift('assigned', { provider: MAYA, ...ahead });
  await addShift('open');
  await addShift('running', { provider: MAYA, status: 'In Progress', clock_in: '2026-10-31T14:00:00Z' });
  const ids = ['assigned', 'open', 'running', 'gone'];

  expect(await publishShifts(ids)).toEqual({
    success: true,
    publishedIds: expect.arrayContaining(['assigned', 'open']),
    assignedIds: ['assigned'],
    openIds: ['open'],
    skipped: [
      { id: 'running', reason: 'In Progress' },
      { id: 'gone', reason: 'not found' },
    ],
    dedup: false,
  });
  expect((await read(ids)).map(({ status }) => status)).toEqual(['Assigned', 'Open', 'In Progress']);
  const maya = await backend.signedIn('maya@sentrova.test');
  const told = async () =>
    (await maya.from('app_notifications').select().eq('data->>shiftId', 'assigned').throwOnError()).data;
  expect(await told()).toEqual([
    expect.objectContaining({ body: 'Sat, Oct 31, 10:00–18:30 · EMT · Autumn Fair' }),
  ]);

  const taken = await unpublishShifts(ids);
  expect(taken).toMatchObject({ unpublishedIds: expect.arrayContaining(['assigned', 'open']) });
  expect((taken as { skipped: unknown[] }).skipped).toHaveLength(2);
  // The provider hears of their shift even if it is published without notices.
  await publishShifts(['assigned'], { notify: false });
  expect(await told()).toHaveLength(2);
});

test('what was published is told also when two answers got lost', async () => {
  await addShift('open');
  loseAnswer('shift-publish', 2);
  expect(await publishShifts(['open'])).toMatchObject({ success: true, publishedIds: ['open'], skipped: [] });
});

test('only schedulers publish, and nothing is sent for no shifts', async () => {
  await addShift('draft');
  await signIn('maya@sentrova.test');
  expect(await publishShifts(['draft'])).toEqual({
    success: false,
    error: 'Only schedulers can do this.',
    errorCode: 'forbidden',
  });
  await signIn('sofia@sentrova.test');
  await backend.fault({ kind: 'refuse', path: 'shift-', body: { message: 'Not now' } });
  expect(await publishShifts([])).toEqual({ success: true, publishedIds: [] });
  expect(await unpublishShifts([])).toEqual({ success: true, unpublishedIds: [] });
  expect(await unpublishShifts(['draft'])).toMatchObject({ success: false, error: expect.any(String) });
  await backend.liftFaults();
});

test('a copy keeps its time of day where the clocks change, and is a draft for nobody', async () => {
  await addShift('a', { provider: MAYA, status: 'Confirmed', shift_notes: 'Gate 2', requires_wrap_up: true });
  const { duplicatedIds } = (await duplicateShifts(['a'])) as { duplicatedIds: string[] };
  expect(duplicatedIds).toEqual([expect.stringMatching(/^mob_\d{13}_[0-9a-z]{6}$/)]);
  const [copy] = await read(duplicatedIds);
  expect(copy).toMatchObject({
    provider: null,
    status: 'Unpublished',
    shift_notes: 'Gate 2',
    requires_wrap_up: null,
  });
  expect(Date.parse(copy.shift_start_date)).toBe(Date.parse('2026-11-01T15:00:00Z'));
});

test('copies that are sent again are the same ones, also where only the answer got lost', async () => {
  await addShift('a');
  await addShift('b');
  const id = newCopiesId();
  loseAnswer('v1/shifts');
  const first = await duplicateShifts(['a', 'b'], { id });
  expect(first.success).toBe(true);
  expect(await duplicateShifts(['a', 'b'], { id })).toEqual(first);
  const { data } = await service
    .from('shifts')
    .select('bubble_id')
    .like('bubble_id', `mob_%${id.slice(-6)}`);
  expect(data).toHaveLength(2);
});

test('the preview tells by how much each event must grow', async () => {
  await addShift('a');
  await addShift('b', { shift_start_date: '2026-10-31T10:00:00Z', shift_end_date: '2026-10-31T23:30:00Z' });
  await addShift('without an event', { event: null });
  const ids = ['a', 'b', 'without an event'];
  expect(await previewDuplicateRanges(ids)).toEqual({
    outOfRangeCount: 2,
    extensionsByEvent: { fair: { end_date: '2026-11-02T00:30:00.000Z' } },
    eventNamesById: { fair: 'Autumn Fair' },
  });
  expect(await previewDuplicateRanges(ids, { offsetDays: -1 })).toMatchObject({
    outOfRangeCount: 2,
    extensionsByEvent: { fair: { start_date: '2026-10-30T10:00:00.000Z' } },
  });
  expect(await duplicateShifts(ids)).toMatchObject({
    success: false,
    error: expect.stringMatching(/^Cannot dup/),
  });

  await addShift('long', {
    shift_start_date: '2026-10-30T10:00:00Z',
    shift_end_date: '2026-10-31T10:00:00Z',
  });
  expect(await previewDuplicateRanges([...ids, 'long'])).toMatchObject({ longCount: 1 });

  await addShift('no zone', { event: 'nowhere' });
  expect(await previewDuplicateRanges([...ids, 'no zone'])).toEqual({
    outOfRangeCount: 0,
    extensionsByEvent: {},
    eventNamesById: {},
    error: 'Event "Nowhere" has no timezone set. Set the venue state first.',
  });
});
