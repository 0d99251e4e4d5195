import AsyncStorage from '@react-native-async-storage/async-storage';

import { draftFiles, drafts, dropStrayFiles, sentIds, writeAs } from './drafts';
import { unsentWork } from './unsentWork';

let mockIsLooking = false;
jest.mock('./viewedPerson', () => ({ mayChange: () => !mockIsLooking }));

const [PATIENT, WOUND, TEXT, LEFT] = [1, 2, 3, 4].map(
  (place) => `0000000${place}-1111-4222-8333-444444444444`,
);

afterEach(() => {
  mockIsLooking = false;
  jest.useRealTimers();
  jest.restoreAllMocks();
});

/** These have lain on the phone for long. Gives those that are still there in the end. */
async function keepOnly(
  names: string[],
  meanwhile = async () => {},
  waiting: string | null = '',
): Promise<string[]> {
  const there = new Set(names);
  jest.spyOn(draftFiles, 'listBefore').mockResolvedValue(names);
  jest.spyOn(draftFiles, 'forget').mockImplementation(async (name) => void there.delete(name));
  jest.useFakeTimers();
  const dropped = dropStrayFiles(async () => waiting);
  await jest.advanceTimersByTimeAsync(1_000);
  await meanwhile();
  await jest.advanceTimersByTimeAsync(120_000);
  await dropped;
  return [...there];
}

test('what arrives leaves what is written at that moment, and goes with its id once that is emptied', async () => {
  const id = await sentIds.take('note', () => 'first');
  void drafts.keep('note', 'Pale, cold');
  expect(await drafts.settle('note', 'Pale')).toBe(false);
  expect(await drafts.read('note')).toBe('Pale, cold');
  expect(await sentIds.take('note', () => 'second')).toBe(id);

  void drafts.drop('note');
  expect(await drafts.settle('note', 'Pale')).toBe(true);
  expect(await sentIds.take('note', () => 'second')).toBe('second');
});

test('after a sign-out what was on its way stays one record, and other words are the next one', async () => {
  const take = (words: string) => sentIds.take('task', () => `id of ${words}`, undefined, words);
  const arrive = drafts.setOut('task');
  await take('Pale');
  await drafts.keep('task', 'Pale');
  arrive(true);
  expect(await drafts.read('task')).toBe('Pale');
  expect(await take('Pale')).toBe('id of Pale');
  expect(await take('Cold')).toBe('id of Cold');
});

test('after the app ended while a record was sent other words are the next one, and after a failure they correct it', async () => {
  const take = (words: string) => sentIds.take('venue', () => `id of ${words}`, undefined, words);
  const arrive = drafts.setOut('venue');
  await take('Pier');
  await drafts.keep('venue', 'Pier');
  const left = await AsyncStorage.multiGet(await AsyncStorage.getAllKeys());
  arrive(false);
  await drafts.read('venue');
  expect(await take('Pier 4')).toBe('id of Pier');

  await AsyncStorage.multiSet(left as [string, string][]);
  expect(await take('Pier')).toBe('id of Pier');
  await AsyncStorage.multiSet(left as [string, string][]);
  expect(await take('Hall')).toBe('id of Hall');
});

test('after the app ended while a record was sent it is still the same one, though its picture lies elsewhere', async () => {
  const paper = (uri: string) => JSON.stringify({ title: 'Brakes', file: { id: PATIENT, uri, width: 4 } });
  const take = (words: string, id: string) => sentIds.take('paper', () => id, undefined, words);
  const arrive = drafts.setOut('paper');
  await take(paper('blob:one'), 'first');
  const left = await AsyncStorage.multiGet(await AsyncStorage.getAllKeys());
  arrive(false);
  await drafts.read('paper');
  await AsyncStorage.multiSet(left as [string, string][]);
  expect(await take(paper('blob:two'), 'second')).toBe('first');
});

test('what arrives while its writer looks at the app as somebody else is gone, and what is tried there takes nothing along', async () => {
  await sentIds.take('item', () => 'first');
  await drafts.keep('item', 'Bring your card');
  mockIsLooking = true;
  await drafts.settle('item', 'Only tried');
  mockIsLooking = false;
  expect(await drafts.read('item')).toBe('Bring your card');
  expect(await sentIds.take('item', () => 'second')).toBe('first');

  mockIsLooking = true;
  await drafts.settle('item', 'Bring your card');
  mockIsLooking = false;
  expect(await drafts.read('item')).toBeNull();
  expect(await sentIds.take('item', () => 'second')).toBe('second');
});

test('a photo goes once nothing on the phone tells of it, whoever wrote that', async () => {
  writeAs('maya');
  await drafts.keep(`intake-12:${PATIENT}`, JSON.stringify({ chartId: PATIENT }));
  await drafts.keep('report', JSON.stringify({ screenshot: { id: '1766590000000-x7f3k2a' } }));
  unsentWork('owen', 'photo').keep('1', { file: `attached ${WOUND}` });
  unsentWork('owen', 'text').keep('2', { pictures: [{ file: `${TEXT}_0` }] });
  writeAs('grace');
  const wanted = [`unknown-${PATIENT}`, '1766590000000-x7f3k2a', `attached ${WOUND}`, `${TEXT}_0`];
  expect(await keepOnly([...wanted, LEFT!, `attached ${LEFT}`])).toEqual(wanted);
});

test('a photo stays that only a store of its own tells of, and all do when that can’t be read', async () => {
  const waiting = JSON.stringify({ attachments: [{ id: WOUND }] });
  expect(await keepOnly([WOUND!, LEFT!], undefined, waiting)).toEqual([WOUND]);
  expect(await keepOnly([LEFT!], undefined, null)).toEqual([LEFT]);
});

test('a photo stays that is named again a moment later, and all do when the phone can’t read what is written', async () => {
  expect(await keepOnly([LEFT!], () => drafts.keep('note', JSON.stringify({ id: LEFT })))).toEqual([LEFT]);
  await drafts.drop('note');
  jest.spyOn(AsyncStorage, 'multiGet').mockResolvedValue([['sentrova_draft_note', null]]);
  expect(await keepOnly([LEFT!])).toEqual([LEFT]);
});
