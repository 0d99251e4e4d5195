/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';

import {
  completeGame,
  createDraftGame,
  deleteGame,
  fetchActiveGame,
  fetchCompletions,
  generateBingoItem,
  markCell,
  publishGame,
  updateGameItems,
} from './games';
import {
  BINGO_LINES,
  cellIndexToGridPosition,
  checkBingoFromCellIndices,
  getFacilityColor,
  gridPositionToCellIndex,
  tentsWithLine,
} from './rules';

const MARCUS = 'marcus@sentrova.test';
const GRACE = 'grace@sentrova.test';
const ITEMS = Array.from({ length: 24 }, (_, index) => `Item ${index}`);
const ME = { id: 'me', name: 'Me' };
const service = backend.serviceClient();

/** The event and the tent where somebody works now. */
async function tentOf(name: string) {
  const { data: person } = await service
    .from('users')
    .select('bubble_user_id')
    .eq('first_name', name)
    .single();
  const { data } = await service
    .from('shifts')
    .select('event, assigned_facility')
    .eq('provider', person!.bubble_user_id)
    .not('clock_in', 'is', null)
    .is('clock_out', null)
    .single()
    .throwOnError();
  return { eventId: data.event as string, facilityId: data.assigned_facility as string };
}

test('a card is played from its draft to the first full line', async () => {
  const { eventId, facilityId: tent } = await tentOf('Grace');
  const { facilityId: otherTent } = await tentOf('Elena');
  await signIn(MARCUS);
  const game = await createDraftGame(eventId, ME);
  expect(await createDraftGame(eventId, ME)).toEqual(game);
  expect(game).toMatchObject({ status: 'draft', created_by_name: 'Marcus' });
  await expect(publishGame(game.id)).rejects.toThrow('All 24 items');
  await updateGameItems(game.id, ITEMS);

  await signIn(GRACE);
  expect(await fetchActiveGame(eventId)).toBeNull();
  await expect(createDraftGame(eventId, ME)).rejects.toMatchObject({ code: '42501' });
  const mark = (cell: number, facilityId: string) =>
    markCell(game.id, cell, { ...ME, facilityId, facilityName: '' });
  await expect(mark(0, tent)).rejects.toMatchObject({ message: 'This game has ended.' });

  await signIn(MARCUS);
  await publishGame(game.id);
  await expect(updateGameItems(game.id, ITEMS.toReversed())).rejects.toThrow('published or deleted');
  await deleteGame(game.id);
  expect(await fetchActiveGame(eventId)).toMatchObject({ status: 'published', items: ITEMS });

  await signIn(GRACE);
  for (const cell of [10, 11, 12, 12]) await mark(cell, tent);
  await expect(mark(13, otherTent)).rejects.toMatchObject({
    message: 'You can only mark for the tent where you work now.',
  });
  const marks = await fetchCompletions(game.id);
  expect(marks.map(({ cell_index }) => cell_index)).toEqual([10, 11, 12]);
  expect(marks[0]).toMatchObject({ completed_by_name: 'Grace', facility_name: 'Main Treatment Tent' });
  expect(await completeGame(game.id, tent, 'Mine')).toBe(false);

  await signIn(MARCUS);
  expect(await completeGame(game.id, tent, 'Too early')).toBe(false);
  await signIn(GRACE);
  await mark(13, tent);
  await signIn(MARCUS);
  expect(await completeGame(game.id, tent, 'x')).toBe(true);
  expect(await completeGame(game.id, otherTent, 'x')).toBe(false);
  expect(await fetchActiveGame(eventId)).toBeNull();
  expect((await createDraftGame(eventId, ME)).id).not.toBe(game.id);
});

test('the database knows each winning line', async () => {
  await signIn(MARCUS);
  const { data } = await service.from('events').select('bubble_id').eq('event_name', 'Founders Day').single();
  for (const line of BINGO_LINES) {
    const game = await createDraftGame(data!.bubble_id, ME);
    await updateGameItems(game.id, ITEMS);
    await publishGame(game.id);
    const cells = line.map(gridPositionToCellIndex).filter((cell) => cell !== 'FREE');
    const rows = cells.map((cell_index) => ({ game_id: game.id, cell_index, facility_bubble_id: 'tent' }));
    await service.from('bingo_completions').insert(rows.slice(1)).throwOnError();
    expect(await completeGame(game.id, 'tent', 'Tent')).toBe(false);
    await service.from('bingo_completions').insert(rows.slice(0, 1)).throwOnError();
    expect(await completeGame(game.id, 'tent', 'Tent')).toBe(true);
  }
});

test('a suggested item isn’t on the card yet', async () => {
  await signIn(MARCUS);
  const items: string[] = [];
  for (;;) {
    const item = await generateBingoItem(items, 'Fair');
    if (!item) break;
    expect(items).not.toContain(item);
    expect(item.length).toBeLessThanOrEqual(50);
    items.push(item);
  }
  expect(items.length).toBeGreaterThanOrEqual(24);
});

test.each([
  ['the middle row', [10, 11, 12, 13], true],
  ['a diagonal', [0, 6, 17, 23], true],
  ['four of the first row', [0, 1, 2, 3], false],
  ['nothing', [], false],
])('%s: a line or not', (_, cells, isLine) => {
  expect(checkBingoFromCellIndices(cells)).toBe(isLine);
});

test('cells leave out the middle, the first tent to mark comes first, and colours follow the ids', () => {
  expect([11, 12].map(cellIndexToGridPosition)).toEqual([11, 13]);
  expect([11, 12, 13].map(gridPositionToCellIndex)).toEqual([11, 'FREE', 12]);
  const row = (tent: string) =>
    [0, 1, 2, 3, 4].map((cell) => ({ cell_index: cell, facility_bubble_id: tent }));
  expect(tentsWithLine([...row('b').slice(0, 1), ...row('a'), ...row('b').slice(1)])).toEqual(['b', 'a']);
  const ids = [...'kjihgfedcba'];
  expect(['a', 'b', 'k', 'z'].map((id) => getFacilityColor(id, ids))).toEqual([
    '#FF6B6B',
    '#4ECDC4',
    '#FF6B6B',
    '#FF6B6B',
  ]);
});
