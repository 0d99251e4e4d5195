/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';

import { queries } from '@/services/data/reads';
import { backend, signIn } from '@/testing/backend';
import { hear } from '@/testing/hear';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { changeShift, historyOf, readShift, setShifts } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';

import { createAvailabilityBlock, fetchAvailabilityBlocks, removeAvailabilityBlock } from './availability';
import {
  answerShifts,
  clearShiftResponses,
  declineShiftGroup,
  fetchInterestedCounts,
  fetchMyReaffirmationPending,
  fetchSimilarOpenShifts,
  markUnavailableForShifts,
  reaffirmInterestGroup,
  setShiftInterestGroup,
} from './interest';
import { fetchOpenShiftsPage } from './openShifts';
import { myResponses, openShifts } from './reads';
import { fetchMyShiftInterests, responseOutcome } from './responses';

const service = backend.serviceClient();

const openIds = async () => (await fetchOpenShiftsPage()).shifts.map(({ shiftBubbleId }) => shiftBubbleId);

beforeEach(async () => {
  await signIn('maya@sentrova.test');
});

test('identical openings are one pool, and only what the provider can work is offered', async () => {
  const ids = await setShifts(
    { bubble_id: 'a1' },
    { bubble_id: 'a2' },
    { bubble_id: 'later', at: 48 },
    { bubble_id: 'nurse', type: 'RN' },
    { bubble_id: 'elsewhere', state_visibility: ['CA'] },
    { bubble_id: 'nearby', at: 72, state_visibility: ['NY', 'NJ'] },
    { bubble_id: 'draft', status: 'Unpublished' },
    { bubble_id: 'taken', status: 'Assigned', provider: HANA },
    { bubble_id: 'begun', at: -1 },
  );
  const { shifts, nextCursor } = await fetchOpenShiftsPage(null, 2);
  expect(shifts).toEqual([
    expect.objectContaining({
      shiftBubbleId: 'a1',
      poolShiftIds: [ids.a1, ids.a2],
      openingsTotal: 2,
      eventName: 'Autumn Fair',
    }),
    expect.objectContaining({ shiftBubbleId: 'later' }),
  ]);
  const second = await fetchOpenShiftsPage(nextCursor, 2);
  expect(second).toEqual({
    shifts: [expect.objectContaining({ shiftBubbleId: 'nearby' })],
    nextCursor: null,
  });
});

test('a state that a manager has taken from somebody is offered no more', async () => {
  await setShifts({ bubble_id: 'here' }, { bubble_id: 'away', at: 48, state_visibility: ['NJ'] });
  const { data: newJersey } = await service
    .from('us_states')
    .select('bubble_id')
    .eq('abbreviation', 'NJ')
    .single();
  const allow = (regions: string[] | null) =>
    service
      .from('users')
      .update({ authorized_states: [newJersey!.bubble_id], authorized_regions: regions })
      .eq('bubble_user_id', MAYA)
      .throwOnError();
  await allow(null);
  expect(await openIds()).toEqual(['here', 'away']);
  await allow(['NY']);
  expect(await openIds()).toEqual(['here']);
  await allow(null);
});

test('whoever has no division is in the usual one', async () => {
  await setShifts({ bubble_id: 'a' });
  const change = async (home_division: string | null, division_visibility: string[] | null) => {
    await service.from('users').update({ home_division }).eq('bubble_user_id', MAYA).throwOnError();
    await service.from('events').update({ division_visibility }).eq('bubble_id', 'fair').throwOnError();
  };
  await change(null, ['Halvoric']);
  expect(await openIds()).toEqual(['a']);
  await change(null, ['Ostrel Safety']);
  expect(await openIds()).toEqual([]);
  await change('Halvoric', null);
});

test.each(['vera@sentrova.test', 'nico@sentrova.test'])(
  '%s is offered nothing and answers nothing',
  async (who) => {
    const ids = await setShifts({ bubble_id: 'a', type: null });
    const outsider = await backend.signedIn(who);
    expect((await outsider.rpc('open_shifts_for_user')).data).toEqual([]);
    expect((await outsider.rpc('express_interest_group', { p_shift_ids: [ids.a] })).error?.code).toBe(
      '42501',
    );
    expect((await outsider.rpc('shift_interest_count', { p_shift_id: ids.a })).data).toBe(0);
  },
);

test('an answered pool is gone until the answer is taken back, and others see neither name nor answer', async () => {
  const { a1, a2 } = await setShifts({ bubble_id: 'a1' }, { bubble_id: 'a2' });
  expect(await setShiftInterestGroup({ poolShiftIds: [a1!, a2!] })).toBe(2);
  expect(await setShiftInterestGroup({ poolShiftIds: [a1!, a2!] })).toBe(2);
  expect(await openIds()).toEqual([]);
  const [line, ...others] = await fetchMyShiftInterests();
  expect(others).toEqual([]);
  expect(line).toMatchObject({
    state: 'interested',
    shiftStatus: 'pending',
    poolSize: 2,
    eventName: 'Autumn Fair',
  });

  const hana = await backend.signedIn('hana@sentrova.test');
  expect((await hana.from('shift_interest').select()).data).toEqual([]);
  expect((await hana.rpc('open_shifts_for_user')).data).toEqual([
    expect.objectContaining({ interested_count: 1 }),
  ]);

  expect(await fetchInterestedCounts([a1!])).toEqual(new Map([[a1, 1]]));

  // A lost answer is no failure: the call is repeated.
  loseAnswer('rpc/clear_shift_response');
  expect(await clearShiftResponses({ shiftIds: line!.poolShiftIds })).toBe(2);
  expect(await openIds()).toEqual(['a1']);
  expect(await historyOf('a1')).toEqual(['bid_placed', 'bid_withdrawn']);
});

test('who is unavailable is offered nothing at that time, until they remove the block or change their mind', async () => {
  const { a } = await setShifts({ bubble_id: 'a' }, { bubble_id: 'same-evening', at: 26 });
  expect(await markUnavailableForShifts({ poolShiftIds: [a!] })).toBe(1);
  expect(await openIds()).toEqual([]);
  const [block] = await fetchAvailabilityBlocks();
  expect(block).toMatchObject({ source: 'shift_response', shiftId: a, eventName: 'Autumn Fair' });
  expect(await removeAvailabilityBlock(block!.id)).toBe(true);
  expect(await removeAvailabilityBlock(block!.id)).toBe(false);
  expect(await openIds()).toEqual(['a', 'same-evening']);

  await markUnavailableForShifts({ poolShiftIds: [a!] });
  expect(await setShiftInterestGroup({ poolShiftIds: [a!] })).toBe(1);
  expect(await fetchAvailabilityBlocks()).toEqual([]);
  expect(await historyOf('a')).toEqual([
    'marked_unavailable',
    'interest_withdrawn',
    'marked_unavailable',
    'bid_placed',
  ]);
});

test('who is available again is offered the opening that is left, though somebody else got one like it', async () => {
  const { a, alike } = await setShifts({ bubble_id: 'a' }, { bubble_id: 'alike' });
  await markUnavailableForShifts({ poolShiftIds: [a!, alike!] });
  await changeShift('a', { status: 'Assigned', provider: HANA });
  const [line] = await fetchMyShiftInterests();
  await clearShiftResponses({ shiftIds: line!.poolShiftIds });
  expect([await openIds(), await fetchAvailabilityBlocks()]).toEqual([['alike'], []]);
});

test('a time blocked by hand hides shifts, and nobody blocks or frees the time of another', async () => {
  await setShifts({ bubble_id: 'a' });
  const wedding = { startsAt: inHours(30), endsAt: inHours(40), reason: 'Wedding' };
  // The block is sent twice, as after a lost answer.
  await Promise.all([createAvailabilityBlock(wedding), createAvailabilityBlock(wedding)]);
  expect(await openIds()).toEqual([]);
  const [block, ...others] = await fetchAvailabilityBlocks();
  expect(others).toEqual([]);
  const hana = await backend.signedIn('hana@sentrova.test');
  expect((await hana.rpc('clear_availability_block', { p_block_id: block!.id })).data).toBe(false);
  const { data: person } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
  const foreign = { user_id: person!.id, starts_at: inHours(1), ends_at: inHours(2) };
  expect((await hana.from('availability_blocks').insert(foreign)).error?.code).toBe('42501');
  await expect(createAvailabilityBlock({ startsAt: inHours(2), endsAt: inHours(1) })).rejects.toThrow();
});

test('whoever can’t come is asked again once the shift is on another day', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await markUnavailableForShifts({ poolShiftIds: [a!] });
  const [firstDay] = await fetchAvailabilityBlocks();
  await changeShift('a', { shift_start_date: inHours(72), shift_end_date: inHours(80) });
  expect([await openIds(), await fetchMyShiftInterests()]).toEqual([['a'], []]);
  expect(await markUnavailableForShifts({ poolShiftIds: [a!] })).toBe(1);
  expect([await openIds(), await fetchAvailabilityBlocks()]).toMatchObject([[], [firstDay, { shiftId: a }]]);

  // Whatever becomes of the new answer, the first day stays blocked.
  await setShiftInterestGroup({ poolShiftIds: [a!] });
  expect(await fetchAvailabilityBlocks()).toEqual([firstDay]);
  await clearShiftResponses({ shiftIds: [a!] });
  await markUnavailableForShifts({ poolShiftIds: [a!] });
  await clearShiftResponses({ shiftIds: [a!] });
  expect(await fetchAvailabilityBlocks()).toEqual([firstDay]);
});

test('when a draft is meant to be, its bidders learn once it is published', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await setShiftInterestGroup({ poolShiftIds: [a!] });
  const [before] = await fetchMyShiftInterests();
  await changeShift('a', {
    status: 'Unpublished',
    shift_start_date: inHours(72),
    shift_end_date: inHours(80),
  });
  expect(await fetchMyShiftInterests()).toEqual([before]);
  await changeShift('a', { status: 'Open' });
  expect(await fetchMyReaffirmationPending()).toMatchObject([{ shiftId: a, oldStart: before!.startDate }]);
});

test('nobody bids on what overlaps their own shift, also the one they work, but of drafts nobody knows', async () => {
  const { a, source, touching } = await setShifts(
    { bubble_id: 'at-work', provider: MAYA, status: 'In Progress', at: -2 },
    { bubble_id: 'secret', provider: MAYA, status: 'Unpublished', at: 6 },
    { bubble_id: 'a', at: 1 },
    { bubble_id: 'touching', at: 6.01 },
    { bubble_id: 'source', at: 50 },
  );
  await expect(setShiftInterestGroup({ poolShiftIds: [a!] })).rejects.toThrow(
    'This shift overlaps with your shift at Autumn Fair.',
  );
  expect((await fetchSimilarOpenShifts(source!)).map(({ shiftId }) => shiftId)).toEqual([touching]);
  expect(await setShiftInterestGroup({ poolShiftIds: [touching!] })).toBe(1);
});

test('an answer to what is no longer open changes nothing and says so', async () => {
  const { a, b } = await setShifts({ bubble_id: 'a' }, { bubble_id: 'b', at: 48 });
  await setShiftInterestGroup({ poolShiftIds: [b!] });
  await changeShift('a', { status: 'Assigned', provider: HANA });
  await changeShift('b', { status: 'Assigned', provider: HANA });
  expect(await setShiftInterestGroup({ poolShiftIds: [a!] })).toBe(0);
  expect(await declineShiftGroup({ poolShiftIds: [b!], state: 'not_interested' })).toBe(0);
  expect(await clearShiftResponses({ shiftIds: [b!] })).toBe(0);
  expect((await fetchMyShiftInterests()).map(responseOutcome)).toEqual(['not_selected']);
});

test('a bid on a moved shift waits for another yes, unless the shift is moved back', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await setShiftInterestGroup({ poolShiftIds: [a!] });
  const before = await readShift('a');
  const moved = { shift_start_date: inHours(30), shift_end_date: inHours(38) };
  await changeShift('a', moved);
  expect(await fetchMyReaffirmationPending()).toEqual([
    expect.objectContaining({ shiftId: a, oldStart: before.shift_start_date, eventName: 'Autumn Fair' }),
  ]);
  await changeShift('a', {
    shift_start_date: before.shift_start_date,
    shift_end_date: before.shift_end_date,
  });
  expect(await fetchMyReaffirmationPending()).toEqual([]);
  await changeShift('a', moved);
  expect(await reaffirmInterestGroup({ shiftIds: [a!] })).toBe(1);
  expect(await fetchMyReaffirmationPending()).toEqual([]);

  await changeShift('a', { shift_start_date: inHours(32) });
  await changeShift('a', { status: 'Assigned', provider: HANA });
  expect(await reaffirmInterestGroup({ shiftIds: [a!] })).toBe(0);
});

test('a bid, another yes, and a blocked day are for the times that the provider saw', async () => {
  const { a, b } = await setShifts({ bubble_id: 'a' }, { bubble_id: 'b', at: 48 });
  const seen = async (id: string) => {
    const { shift_start_date: startDate, shift_end_date: endDate } = await readShift(id);
    return { startDate, endDate };
  };
  const before = await seen('a');
  const move = (start: number) =>
    changeShift('a', { shift_start_date: inHours(start), shift_end_date: inHours(start + 8) });
  await move(30);
  await expect(answerShifts([a!], 'interested', before)).rejects.toThrow('new times');
  await expect(answerShifts([a!], 'not_available', before)).rejects.toThrow('new times');
  expect([await fetchMyShiftInterests(), await fetchAvailabilityBlocks()]).toEqual([[], []]);
  expect(await setShiftInterestGroup({ poolShiftIds: [a!], ...(await seen('a')) })).toBe(1);
  // Phones drop the microseconds of the server's times.
  const { startDate, endDate } = await seen('b');
  const rounded = { startDate: new Date(startDate).toISOString(), endDate: new Date(endDate).toISOString() };
  expect(await setShiftInterestGroup({ poolShiftIds: [b!], ...rounded })).toBe(1);

  await move(32);
  const asked = await seen('a');
  await move(34);
  await expect(reaffirmInterestGroup({ shiftIds: [a!], ...asked })).rejects.toThrow('new times');
  expect(await fetchMyReaffirmationPending()).toHaveLength(1);
  expect(await reaffirmInterestGroup({ shiftIds: [a!], ...(await seen('a')) })).toBe(1);
});

test('whoever answered an opening hears that a later one like it is offered to them once theirs is deleted', async () => {
  const { a } = await setShifts({ bubble_id: 'a' }, { bubble_id: 'later' });
  await setShiftInterestGroup({ poolShiftIds: [a!] });
  expect(await openIds()).toEqual([]);
  const { name, follows, take } = openShifts(MAYA);
  queries.setQueryData(name, { pages: [{ rows: [] }], pageParams: [null] });
  const isOfOthers = jest.fn(take);
  const heard = await hear(follows!, isOfOthers);
  await heard.after(() => service.from('shifts').delete().eq('id', a).throwOnError());
  await waitFor(() => expect(isOfOthers).toHaveReturnedWith(false));
  expect(await openIds()).toEqual(['later']);
  heard.stop();
});

test('a bidder sees at once what a change of the shift, or of their own time, makes of their bid', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await setShiftInterestGroup({ poolShiftIds: [a!] });
  const heard = await hear(myResponses(MAYA).follows!);
  for (const [change, status] of [
    [() => changeShift('a', { type: 'RN' }), 'withdrawn'],
    [() => changeShift('a', { type: 'EMT' }), 'pending'],
    [() => createAvailabilityBlock({ startsAt: inHours(20), endsAt: inHours(30) }), 'withdrawn'],
    [() => changeShift('a', { status: 'Cancelled' }), 'canceled'],
  ] as const) {
    await heard.after(change);
    expect(await fetchMyShiftInterests()).toMatchObject([{ shiftStatus: status }]);
  }
  heard.stop();
});

test('an answer tells what became of its shift', async () => {
  const rejected = {
    admin_outcome: 'auto_rejected_for_conflict',
    admin_outcome_notes: 'Has an overlapping shift',
  };
  const cases: [string, Record<string, unknown> | null, Record<string, unknown>, string, string][] = [
    ['deleted', null, {}, 'canceled', 'cancelled'],
    ['called-off', { status: 'Cancelled', provider: HANA }, {}, 'canceled', 'cancelled'],
    ['draft-again', { status: 'Unpublished' }, {}, 'pending', 'waiting'],
    ['mine', { status: 'Assigned', provider: MAYA }, rejected, 'filled', 'selected'],
    ['lost', { status: 'Assigned', provider: HANA }, {}, 'filled', 'not_selected'],
    ['conflict', { status: 'Assigned', provider: HANA }, rejected, 'withdrawn', 'not_selected'],
    ['refused', {}, { admin_outcome: 'declined_by_scheduler' }, 'pending', 'not_selected'],
    [
      'worked',
      { provider: MAYA, shift_start_date: inHours(-9), shift_end_date: inHours(-1) },
      {},
      'past',
      'selected',
    ],
    ['over', { shift_start_date: inHours(-19), shift_end_date: inHours(-11) }, {}, 'past', 'not_selected'],
  ];
  const ids = await setShifts(...cases.map(([bubble_id], index) => ({ bubble_id, at: 24 + 10 * index })));
  await setShiftInterestGroup({ poolShiftIds: Object.values(ids) });
  for (const [shift, fields, answer] of cases) {
    if (Object.keys(answer).length > 0) {
      await service.from('shift_interest').update(answer).eq('shift_bubble_id', shift).throwOnError();
    }
    if (!fields) await service.from('shifts').delete().eq('bubble_id', shift).throwOnError();
    else if (Object.keys(fields).length > 0) await changeShift(shift, fields);
  }
  const lines = await fetchMyShiftInterests();
  expect(lines.map((line) => [line.shiftBubbleId, line.shiftStatus, responseOutcome(line)]).sort()).toEqual(
    cases.map(([shift, , , status, outcome]) => [shift, status, outcome]).sort(),
  );
  expect(lines.every(({ eventName }) => eventName === 'Autumn Fair')).toBe(true);
});
