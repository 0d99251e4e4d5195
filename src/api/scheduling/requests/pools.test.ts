/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';
import { hear } from '@/testing/hear';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { addVenueAuthorizedUser } from '@/api/venues/restriction';
import type { AccountId } from '@/lib/ids';
import { publishShifts, unpublishShifts } from '@/api/shifts/publishing';
import { changeShift, historyOf, readShift, setShifts } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';

import { approvalGroups, pendingBidCount, pendingRequests } from '../reads';
import { fetchShiftActivityLog } from '../shifts/history';
import {
  assignShiftGroupUsers,
  declineShiftGroupUser,
  fetchPendingApprovalGroups,
  fetchShiftResponses,
  OverlapConflict,
} from './pools';
import { approveShiftRequest, fetchAllPendingRequests, rejectShiftRequest } from './requests';
import { updateShift } from '../shifts/shiftWrites';

const service = backend.serviceClient();
const bid = async (who: string, ...shiftIds: (string | undefined)[]) => {
  const client = await backend.signedIn(`${who}@sentrova.test`);
  const { data } = await client.rpc('express_interest_group', { p_shift_ids: shiftIds }).throwOnError();
  expect(data).toBe(shiftIds.length);
  return client;
};
const linesOf = async (client: Awaited<ReturnType<typeof bid>>) => {
  const { data } = await client.rpc('my_shift_responses').throwOnError();
  return (data as { shift_status: string; admin_outcome: string | null }[]).map(
    ({ shift_status, admin_outcome }) => [shift_status, admin_outcome],
  );
};
const noticesOf = async (client: Awaited<ReturnType<typeof bid>>) => {
  const { data } = await client.from('app_notifications').select('title, data').gt('created_at', began);
  return data!.map(({ title }) => title as string);
};
let began: string;
beforeEach(async () => {
  began = new Date().toISOString();
  await signIn('sofia@sentrova.test');
});

test('two bid, one is chosen: both are told, and so does the history', async () => {
  const { a, later } = await setShifts({ bubble_id: 'a' }, { bubble_id: 'later', at: 28 });
  const maya = await bid('maya', a, later);
  const hana = await bid('hana', a);
  const [group] = await fetchPendingApprovalGroups();
  expect(group).toMatchObject({ eventName: 'Autumn Fair', openingsRemaining: 1, poolShiftBubbleIds: ['a'] });
  expect(group!.interestedBidders.map(({ userName }) => userName)).toEqual(['Maya Torres', 'Hana Wells']);

  const assignments = [{ userBubbleId: MAYA, shiftBubbleId: 'a' }];
  const done = { assignedCount: 1, autoRejectedCount: 1, assignments };
  expect(await assignShiftGroupUsers(['a'], [MAYA])).toEqual(done);
  expect(await readShift('a')).toMatchObject({ provider: MAYA, status: 'Assigned' });
  expect(await linesOf(maya)).toEqual(
    expect.arrayContaining([
      ['filled', 'approved'],
      ['withdrawn', 'auto_rejected_for_conflict'],
    ]),
  );
  expect(await linesOf(hana)).toEqual([['filled', null]]);
  expect(await noticesOf(maya)).toEqual(['You have a new shift']);
  expect(await noticesOf(hana)).toEqual(['Not selected']);
  expect(
    (await fetchShiftActivityLog('a')).map((row) => [row.action, row.actorDisplayName]).reverse(),
  ).toEqual([
    ['bid_placed', 'Maya Torres'],
    ['bid_placed', 'Hana Wells'],
    ['bid_selected', 'Maya Torres, by Sofia Marsh'],
    ['bid_lost_filled', 'Hana Wells, by Sofia Marsh'],
  ]);
  expect(await historyOf('later')).toEqual(['bid_placed', 'bid_auto_withdrawn_conflict']);
  // The answer got lost, and the scheduler tries again.
  loseAnswer('rpc/assign_shift_group_users_tx');
  expect(await assignShiftGroupUsers(['a'], [MAYA])).toMatchObject({ assignedCount: 1 });
  await expect(assignShiftGroupUsers(['a'], [HANA])).rejects.toThrow('Openings left: 0.');
});

test('people hear of it as they have chosen', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  const maya = await bid('maya', a);
  const choose = (in_app: boolean) =>
    maya
      .rpc('update_my_notification_prefs', { p_prefs: { channels: { assigned: { in_app, email: true } } } })
      .throwOnError();
  await choose(false);
  await assignShiftGroupUsers(['a'], [MAYA]);
  expect(await noticesOf(maya)).toEqual([]);
  const mails = (await (
    await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } })
  ).json()) as {
    to: string;
    subject: string;
  }[];
  expect(mails.at(-1)).toMatchObject({
    to: 'maya@sentrova.test',
    subject: expect.stringMatching(/^You have a new shift: .* · Autumn Fair$/),
  });
  await choose(true);
});

test('a pool fills up one by one, and who has a place waits for no other in it', async () => {
  const { a1, a2 } = await setShifts({ bubble_id: 'a1' }, { bubble_id: 'a2' });
  const maya = await bid('maya', a1, a2);
  const hana = await bid('hana', a1, a2);
  await assignShiftGroupUsers(['a1', 'a2'], [MAYA]);
  expect(await linesOf(maya)).toEqual([['filled', 'approved']]);
  expect(await linesOf(hana)).toEqual([['pending', null]]);
  expect(await fetchPendingApprovalGroups()).toEqual([
    expect.objectContaining({ openingsTotal: 2, openingsRemaining: 1, assignedCount: 1 }),
  ]);
  expect((await noticesOf(hana)).length).toBe(0);
});

test('whoever is taken off a shift is no longer selected, and of a draft they never heard', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  const maya = await bid('maya', a);
  await updateShift('a', { providerId: MAYA, status: 'Unpublished' });
  expect(await linesOf(maya)).toEqual([['pending', null]]);
  await updateShift('a', { providerId: null });
  await changeShift('a', { status: 'Open' });
  expect((await fetchPendingApprovalGroups())[0]!.interestedBidders).toHaveLength(1);

  await assignShiftGroupUsers(['a'], [MAYA]);
  expect(await linesOf(maya)).toEqual([['filled', 'approved']]);
  await updateShift('a', { providerId: null });
  expect(await linesOf(maya)).toEqual([['pending', 'declined_by_scheduler']]);
});

test('two schedulers at once give one person one shift, and a refusal assigns nobody', async () => {
  const { a, b } = await setShifts({ bubble_id: 'a' }, { bubble_id: 'b', at: 26 });
  await bid('maya', a, b);
  await bid('hana', b);
  const marcus = await backend.signedIn('marcus@sentrova.test');
  const choose = (shift: string) =>
    marcus.rpc('assign_shift_group_users_tx', {
      p_pool_shift_bubble_ids: [shift],
      p_user_bubble_ids: [MAYA],
    });
  const answers = await Promise.all([choose('a'), choose('b')]);
  expect(answers.map(({ data }) => data.ok).sort()).toEqual([false, true]);
  const { data: hers } = await service.from('shifts').select('bubble_id').eq('provider', MAYA);
  expect(hers).toHaveLength(1);
});

test('who is meant for another shift in a draft is named to schedulers alone, and all stay bidders', async () => {
  const { a1, a2 } = await setShifts(
    { bubble_id: 'a1' },
    { bubble_id: 'a2' },
    { bubble_id: 'own', at: 20, provider: HANA, status: 'Unpublished' },
  );
  await bid('maya', a1, a2);
  await bid('hana', a1, a2);
  const refusal = await assignShiftGroupUsers(['a1'], [MAYA, HANA]).catch((error: unknown) => error);
  expect(refusal).toBeInstanceOf(OverlapConflict);
  expect(refusal).toMatchObject({ userBubbleId: HANA });
  expect((await fetchPendingApprovalGroups())[0]!.interestedBidders).toHaveLength(2);
});

test('a bidder is declined once, with a reason, and who must confirm a new time is not assigned', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  const maya = await bid('maya', a);
  await bid('hana', a);
  await declineShiftGroupUser(['a'], MAYA, 'We need a driver');
  // The answer got lost, and the scheduler tries again.
  await declineShiftGroupUser(['a'], MAYA, 'We need a driver');
  await expect(declineShiftGroupUser(['a'], MAYA)).rejects.toThrow('no longer in the pool');
  await expect(assignShiftGroupUsers(['a'], [MAYA])).rejects.toThrow('Maya Torres is no longer in the pool.');
  expect(await noticesOf(maya)).toEqual(['Not selected']);
  const { data: answers } = await maya.from('shift_interest').select().throwOnError();
  expect(answers).toMatchObject([{ admin_outcome: 'declined_by_scheduler' }]);
  expect(JSON.stringify(answers)).not.toContain('driver');
  expect((await fetchPendingApprovalGroups())[0]!.declinedUsers).toEqual([
    expect.objectContaining({
      userName: 'Maya Torres',
      state: 'declined_by_scheduler',
      reason: 'We need a driver',
    }),
  ]);
  expect(await fetchShiftResponses('a')).toHaveLength(2);

  await changeShift('a', { shift_start_date: inHours(25) });
  await expect(assignShiftGroupUsers(['a'], [HANA])).rejects.toThrow(
    "Hana Wells hasn't confirmed the new time yet.",
  );
});

test('a bidder who has blocked the time since is not available', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  const maya = await bid('maya', a);
  const { data: me } = await maya.from('users').select('id').eq('bubble_user_id', MAYA).single();
  const wedding = { user_id: me!.id, starts_at: inHours(20), ends_at: inHours(30), reason: 'Wedding' };
  await maya.from('availability_blocks').insert(wedding).throwOnError();
  expect(await fetchPendingApprovalGroups()).toMatchObject([
    { interestedBidders: [], declinedUsers: [{ userName: 'Maya Torres', state: 'not_available' }] },
  ]);
  await expect(assignShiftGroupUsers(['a'], [MAYA])).rejects.toThrow('is unavailable at that time');
});

test('a venue that takes only some people since a bid keeps the others out, until they are on its list', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  const maya = await bid('maya', a);
  await service
    .from('venues')
    .insert({ bubble_id: 'hall', name: 'Guild Hall', is_restricted: true })
    .throwOnError();
  const moveTo = (venue: string | null) =>
    service.from('events').update({ venue }).eq('bubble_id', 'fair').throwOnError();
  await moveTo('hall');
  expect(await fetchPendingApprovalGroups()).toMatchObject([
    {
      interestedBidders: [],
      declinedUsers: [{ state: 'not_available', reason: 'Not authorized at Guild Hall' }],
    },
  ]);
  await expect(assignShiftGroupUsers(['a'], [MAYA])).rejects.toThrow(
    "Maya Torres isn't authorized at Guild Hall.",
  );
  const { data: bids } = await maya.rpc('my_shift_responses').throwOnError();
  expect(bids).toMatchObject([{ shift_status: 'withdrawn', reason: 'Not authorized at Guild Hall' }]);
  const { data } = await maya.auth.getUser();
  await addVenueAuthorizedUser('hall', data.user!.id as AccountId);
  expect(await assignShiftGroupUsers(['a'], [MAYA])).toMatchObject({ assignedCount: 1 });
  await moveTo(null);
});

test('the queue has the pools that somebody waits for, page by page', async () => {
  const { a1, b, late } = await setShifts(
    { bubble_id: 'a1' },
    { bubble_id: 'a2' },
    { bubble_id: 'b', type: 'Paramedic' },
    { bubble_id: 'unwanted', at: 30 },
    { bubble_id: 'late', at: 24 * 40 },
  );
  await bid('maya', a1, late);
  await bid('owen', b);
  const { rows: first, next } = await approvalGroups(2).loadPage(null);
  const { rows: second, next: end } = await approvalGroups(2).loadPage(next);
  const shiftsOf = (pools: typeof first) => pools.map(({ poolShiftBubbleIds }) => poolShiftBubbleIds);
  expect(shiftsOf(first)).toHaveLength(2);
  expect(shiftsOf(first)).toEqual(expect.arrayContaining([['a1', 'a2'], ['b']]));
  expect([shiftsOf(second), end]).toEqual([[['late']], null]);
  expect(await pendingBidCount().load()).toBe(3);
});

test('a request to cover a shift is decided once', async () => {
  await setShifts({ bubble_id: 'a', provider: MAYA, trade_requested: true, confirmation: inHours(-1) });
  const hana = await backend.signedIn('hana@sentrova.test');
  const ask = (bubble_id: string) =>
    hana
      .from('shift_trade_requests')
      .insert({ bubble_id, shift: 'a', requesting_provider: HANA, request_type: 'coverage' })
      .throwOnError();
  await ask('first');
  expect(await fetchAllPendingRequests()).toEqual([
    expect.objectContaining({
      requesterName: 'Hana Wells',
      originalProviderName: 'Maya Torres',
      shiftType: 'EMT',
    }),
  ]);
  await rejectShiftRequest('first', 'Too far away');
  await expect(approveShiftRequest('first')).rejects.toThrow('This request has already been decided.');
  // The answer got lost, and the scheduler tries again.
  await rejectShiftRequest('first', 'Too far away');
  await ask('second');
  await approveShiftRequest('second');
  loseAnswer('rpc/approve_shift_trade_request_tx');
  await approveShiftRequest('second');
  expect(await readShift('a')).toMatchObject({ provider: HANA, status: 'Assigned', confirmation: null });
  expect(await noticesOf(hana)).toEqual(expect.arrayContaining(['Request declined', 'You have a new shift']));
});

test('a shift that has moved as a draft is published silently: its bidders are asked, but no phone rings', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  const hana = await bid('hana', a);
  await unpublishShifts(['a']);
  await updateShift('a', { startDate: inHours(40), endDate: inHours(48) });
  await publishShifts(['a'], { notify: false });
  expect(await noticesOf(hana)).toEqual([]);
  const { data: asked } = await hana.rpc('reaffirmation_pending_for_me').throwOnError();
  expect(asked).toHaveLength(1);
});

test('whoever would cover a shift gets it only at the time they said, and as long as they can come', async () => {
  await setShifts({ bubble_id: 'a', provider: MAYA, trade_requested: true });
  const hana = await backend.signedIn('hana@sentrova.test');
  const ask = (bubble_id: string) =>
    hana
      .from('shift_trade_requests')
      .insert({ bubble_id, shift: 'a', requesting_provider: HANA, request_type: 'coverage' })
      .throwOnError();
  await ask('for the morning');
  await updateShift('a', { startDate: inHours(40), endDate: inHours(48) });
  await expect(approveShiftRequest('for the morning')).rejects.toThrow('already been decided');
  expect(await noticesOf(hana)).toEqual(['A shift you offered to cover was rescheduled']);

  await ask('for the night');
  const { data: me } = await hana.from('users').select('id').eq('bubble_user_id', HANA).single();
  const wedding = { user_id: me!.id, starts_at: inHours(39), ends_at: inHours(50), reason: 'Wedding' };
  await hana.from('availability_blocks').insert(wedding).throwOnError();
  await expect(approveShiftRequest('for the night')).rejects.toThrow('is unavailable at that time');
  expect(await readShift('a')).toMatchObject({ provider: MAYA });
  await unpublishShifts(['a']);
  expect(await noticesOf(hana)).toContain('Coverage no longer needed');
});

test('however many ask for open shifts, who would cover a colleague stays in the queue', async () => {
  const open = Array.from({ length: 100 }, (_, index) => ({ bubble_id: `open ${index}` }));
  await setShifts({ bubble_id: 'covered', provider: MAYA, trade_requested: true }, ...open);
  const rows = [{ bubble_id: 'covered' }, ...open].map(({ bubble_id }, index) => ({
    bubble_id,
    shift: bubble_id,
    requesting_provider: HANA,
    request_type: index === 0 ? 'coverage' : 'open_bid',
    created_date: inHours(index === 0 ? -2 : -1),
  }));
  await service.from('shift_trade_requests').insert(rows).throwOnError();
  expect(await pendingRequests().load()).toEqual([expect.objectContaining({ requestId: 'covered' })]);
});

test('nobody is asked for a colleague who has come or left, nor for a shift that is over', async () => {
  const hana = await backend.signedIn('hana@sentrova.test');
  const ask = (shift: string) =>
    hana
      .from('shift_trade_requests')
      .insert({ bubble_id: `for ${shift}`, shift, requesting_provider: HANA, request_type: 'coverage' })
      .throwOnError();
  const offered = { provider: MAYA, trade_requested: true };
  await setShifts(
    { bubble_id: 'left', ...offered, at: 60 },
    { bubble_id: 'come', ...offered },
    { bubble_id: 'over', ...offered, at: 40 },
  );
  await ask('left');
  expect(await fetchAllPendingRequests()).toHaveLength(1);
  await changeShift('left', { trade_requested: false });
  expect(await fetchAllPendingRequests()).toEqual([]);

  await ask('come');
  expect(await fetchAllPendingRequests()).toHaveLength(1);
  await changeShift('come', { clock_in: inHours(0), status: 'In Progress' });
  expect(await fetchAllPendingRequests()).toEqual([]);

  await ask('over');
  await changeShift('over', { shift_start_date: inHours(-9), shift_end_date: inHours(-1) });
  // The request waits again, as if the shift had ended without being moved.
  await service
    .from('shift_trade_requests')
    .update({ status: 'pending' })
    .eq('bubble_id', 'for over')
    .throwOnError();
  await expect(approveShiftRequest('for over')).rejects.toThrow('has begun or is over');
  await service.functions.invoke('shift-watch');
  expect(await fetchAllPendingRequests()).toEqual([]);
});

async function tellLate() {
  for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
}

const setRoles = (bubbleId: string, role: string) =>
  service
    .from('users')
    .update({ primary_role: role, approved_roles: [role] })
    .eq('bubble_user_id', bubbleId)
    .throwOnError();

const setDisabled = (disabled: boolean) =>
  service.from('users').update({ disabled }).eq('bubble_user_id', HANA).throwOnError();

test.each([
  ['was deactivated for a while', () => setDisabled(true).then(() => setDisabled(false))],
  ['loses the role', () => setRoles(HANA, 'RN')],
  ['doesn’t have the role that it asks for now', () => updateShift('a', { shiftType: 'RN' })],
])('whoever would cover a shift and %s', async (how, change) => {
  await setShifts({ bubble_id: 'a', provider: MAYA, trade_requested: true });
  const hana = await backend.signedIn('hana@sentrova.test');
  await hana
    .from('shift_trade_requests')
    .insert({ bubble_id: how, shift: 'a', requesting_provider: HANA, request_type: 'coverage' })
    .throwOnError();
  await change();
  await tellLate();
  await setRoles(HANA, 'EMT');
  expect(await fetchAllPendingRequests()).toEqual([]);
  expect(await noticesOf(hana)).toEqual(['Request declined']);
});

test('who waits for a scheduler changes at once with the person', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await bid('hana', a);
  const heard = await hear(approvalGroups().follows!);
  for (const [change, waiting] of [
    [() => setDisabled(true), 0],
    [() => setDisabled(false), 1],
    [() => setRoles(HANA, 'RN'), 0],
    [() => setRoles(HANA, 'EMT'), 1],
  ] as const) {
    await heard.after(change);
    expect(await pendingBidCount().load()).toBe(waiting);
  }
  heard.stop();
});

test.each(['maya', 'vera'])('%s decides nothing and reads no bids', async (who) => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await bid('hana', a);
  const client = await backend.signedIn(`${who}@sentrova.test`);
  expect((await client.rpc('pending_approval_groups')).data).toEqual([]);
  expect((await client.rpc('rpc_shift_activity_log', { p_shift_bubble_id: 'a' })).data).toEqual([]);
  const chosen = { p_pool_shift_bubble_ids: ['a'], p_user_bubble_ids: [HANA] };
  expect((await client.rpc('assign_shift_group_users_tx', chosen)).error?.code).toBe('42501');
});

test('a bid waits as long as its bidder has the role', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await bid('maya', a);
  await setRoles(MAYA, 'Logistics');
  const [group] = await fetchPendingApprovalGroups({ shiftId: 'a' });
  expect(group).toMatchObject({
    interestedBidders: [],
    declinedUsers: [{ reason: 'Not approved as EMT' }],
  });
  await expect(assignShiftGroupUsers(['a'], [MAYA])).rejects.toThrow("isn't approved as EMT");
  await setRoles(MAYA, 'EMT');
  await assignShiftGroupUsers(['a'], [MAYA]);
  expect(await readShift('a')).toMatchObject({ provider: MAYA });
});
