/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { changeShift, setShifts } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';

import { fetchShiftActivityLog } from './history';
import { countPendingApprovals } from '../requests/requests';

// The app's own functions, such as `fetchShiftActivityLog`, run as Sofia. The clients from
// `backend.signedIn` act for the others beside her.
beforeEach(async () => {
  await signIn('sofia@sentrova.test');
});

/**
 * The log has the newest first. Reversed, it reads in the order in which things happened.
 */
const linesOf = async (shiftId: string) =>
  (await fetchShiftActivityLog(shiftId)).map((row) => [row.action, row.actorDisplayName]).reverse();

test('a shift tells its whole life, by whoever did it', async () => {
  await setShifts(
    { bubble_id: 'a', at: 1, status: 'Unpublished', provider: MAYA },
    { bubble_id: 'next', at: 9, provider: MAYA },
  );
  const [maya, sofia] = [
    await backend.signedIn('maya@sentrova.test'),
    await backend.signedIn('sofia@sentrova.test'),
  ];
  // Each step must succeed, since later ones build on it. The name is part of the comparison so
  // that a failure tells which step broke.
  const send = async (client: typeof maya, name: string, body: object) => {
    const { data, error } = await client.functions.invoke(name, { body: { shift_id: 'a', ...body } });
    expect([name, error?.message, data?.ok]).toEqual([name, undefined, true]);
  };
  // The latitude tells the two check-ins apart in the log's details.
  const at = (latitude: number) => ({ latitude, longitude: -74, early_check_in_reason: 'Set-up' });
  await send(sofia, 'shift-publish', { shift_bubble_ids: ['a'], notify: false });
  await send(maya, 'shift-confirm', {});
  await send(maya, 'shift-en-route', {});
  await send(maya, 'shift-check-in', at(40));
  await send(maya, 'shift-undo-check-in', {});
  await send(maya, 'shift-check-in', at(41));
  // From here on Sofia acts on Maya's attendance, so the log names both of them.
  await send(sofia, 'shift-undo-check-in', {});
  await send(sofia, 'shift-admin-clock-in', { clock_in_time: inHours(-1) });
  // The shift runs straight into the next.
  const end = inHours(-0.01);
  // 'a' now ended 0.01 hours ago, which is 36 seconds, and 'next' starts at that same instant. The
  // watch then checks Maya out of the one and into the other without a call from her.
  await changeShift('a', { shift_start_date: inHours(-8), shift_end_date: end });
  await changeShift('next', { shift_start_date: end });
  await backend.serviceClient().functions.invoke('shift-watch');

  expect(await linesOf('a')).toEqual([
    ['published', 'Sofia Marsh'],
    ['confirmed', 'Maya Torres'],
    ['en_route', 'Maya Torres'],
    ['checked_in', 'Maya Torres'],
    ['check_in_undone', 'Maya Torres'],
    ['checked_in', 'Maya Torres'],
    ['check_in_undone', 'Maya Torres, by Sofia Marsh'],
    ['admin_corrected', 'Maya Torres, by Sofia Marsh'],
    ['auto_checked_out', 'Maya Torres'],
  ]);
  expect(await linesOf('next')).toEqual([['checked_in', 'Maya Torres']]);
  // Each check-in keeps its own position, also the one that was taken back.
  const checkIns = (await fetchShiftActivityLog('a')).filter(({ action }) => action === 'checked_in');
  expect(checkIns.map(({ details }) => details!.lat)).toEqual([41, 40]);
});

test('whoever waits for a scheduler is counted once', async () => {
  const { a, b } = await setShifts(
    { bubble_id: 'a' },
    { bubble_id: 'b' },
    { bubble_id: 'hers', at: 50, provider: HANA, trade_requested: true },
  );
  for (const who of ['maya', 'hana']) {
    const client = await backend.signedIn(`${who}@sentrova.test`);
    // Both shifts go into one call, so they form a single request to decide on.
    await client.rpc('express_interest_group', { p_shift_ids: [a, b] }).throwOnError();
  }
  const maya = await backend.signedIn('maya@sentrova.test');
  await maya
    .from('shift_trade_requests')
    .insert({
      bubble_id: 'r',
      shift: 'hers',
      requesting_provider: MAYA,
      request_type: 'coverage',
      status: 'pending',
    })
    .throwOnError();
  // Maya and Hana count once each, although each asked for two shifts. Maya's request to cover
  // Hana's shift is the third, and the `trade_requested` mark on that shift adds nothing to it.
  expect(await countPendingApprovals()).toBe(3);
  // For a provider the count is 0, even while her own requests wait.
  expect((await maya.rpc('pending_approval_count')).data).toBe(0);
});
