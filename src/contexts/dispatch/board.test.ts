/** @jest-environment ./src/testing/withBackend.ts */
import { fetchBoard } from '@/api/dispatch/board';
import { randomUuid } from '@/lib/randomUuid';
import { followRead } from '@/services/data/followRead';
import { queries } from '@/services/data/reads';
import { backend, signIn } from '@/testing/backend';

import { boardOf, withUnit } from './board';

const service = backend.serviceClient();
const EVENT = 'fair';
/**
 * Does nothing until the board is followed, so `afterEach` can call it even if the test fails
 * earlier.
 */
let stop = () => {};
afterEach(() => stop());

/**
 * Looks up to 200 times, 50 ms apart, so for about ten seconds. The closing `expect` makes the
 * test fail if the time runs out.
 */
async function waitUntil(isSo: () => boolean): Promise<void> {
  for (let tries = 0; tries < 200 && !isSo(); tries++)
    await new Promise((resolve) => setTimeout(resolve, 50));
  expect(isSo()).toBe(true);
}

test('the board follows each change, keeps what is newer, and what did not change stays the very same', async () => {
  const end_date = new Date(Date.now() + 3_600_000).toISOString();
  const event = { bubble_id: EVENT, event_name: 'Fair', use_cad: true, end_date };
  await service.from('events').insert(event).throwOnError();
  const unit = (sign: string) => ({
    bubble_id: sign,
    event_id: EVENT,
    unit_id_searchable: sign,
    status: 'Available',
  });
  await service
    .from('cad_units')
    .insert([unit('A'), unit('B')])
    .throwOnError();
  await signIn('dario@sentrova.test');

  const board = boardOf(EVENT);
  const load = () => queries.fetchQuery({ queryKey: board.name, queryFn: board.load });
  stop = followRead(board);
  // Both rows are held on to: `before` later plays the outdated answer, and `other` shows whether
  // an untouched row stays the same object.
  const [before, other] = (await load()).units;

  const call = { id: randomUuid(), event_id: EVENT, incident_num: 1, call_type: 'SICK', status: 'Pending' };
  // The channel opens a moment after the lists are there.
  await new Promise((resolve) => setTimeout(resolve, 1_000));
  // These writes go past the board, which can learn of them only through what `followRead` has
  // started.
  await service.from('cad_incidents').insert(call).throwOnError();
  await service.from('cad_units').update({ post: 'Gate 4' }).eq('bubble_id', 'A').throwOnError();
  await waitUntil(
    () => board.current()!.incidents.length === 1 && board.current()!.units[0]!.post === 'Gate 4',
  );
  // `toBe` compares identity, on which `useOnBoard` relies: a new object for B would redraw its
  // components although only A has changed.
  expect(board.current()!.units[1]).toBe(other);

  // This answer is older than the row on the board, and must change nothing.
  board.change((rows) => withUnit(rows, before!));
  expect(board.current()!.units[0]).toMatchObject({ post: 'Gate 4' });

  const held = board.current()!;
  // Loading the whole board again must keep the objects of unchanged rows, too.
  await load();
  expect(board.current()!.units[0]).toBe(held.units[0]);
  expect(board.current()!.incidents[0]).toBe(held.incidents[0]);
  // Keeping old objects must not mean keeping old contents, so the units are compared with a
  // direct fetch.
  expect((await fetchBoard(EVENT)).units).toEqual(board.current()!.units);
});
