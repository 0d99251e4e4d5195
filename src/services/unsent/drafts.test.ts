import AsyncStorage from '@react-native-async-storage/async-storage';

import { draftFiles, drafts, dropStrayFiles, writeAs } from './drafts';
import { newRecordIds } from './newRecordIds';
import { unsentStorage } from './unsentStorage';

let mockIsLooking = false;
jest.mock('../viewedPerson', () => ({ mayChange: () => !mockIsLooking }));

const [PATIENT, WOUND, TEXT, LEFT] = [1, 2, 3, 4].map(
  (place) => `0000000${place}-1111-4222-8333-444444444444`,
);

afterEach(() => {
  mockIsLooking = false;
  jest.useRealTimers();
  jest.restoreAllMocks();
});

/** Drops stray files as if these had been on the phone for a week. Returns the names that are left. */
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

const idUnder = async (key: string) => (await newRecordIds.find(key))?.id;

test('what arrives leaves what is written at that moment, and goes with its id once that is emptied', async () => {
  await newRecordIds.keep('note', { id: 'first' });
  void drafts.keep('note', 'Pale, cold');
  expect(await drafts.settle('note', 'Pale')).toBe(false);
  expect(await drafts.read('note')).toBe('Pale, cold');
  expect(await idUnder('note')).toBe('first');

  void drafts.drop('note');
  expect(await drafts.settle('note', 'Pale')).toBe(true);
  expect(await idUnder('note')).toBeUndefined();
});

test('what arrives while its writer looks at the app as somebody else is gone, and what is tried there takes nothing along', async () => {
  await newRecordIds.keep('item', { id: 'first' });
  await drafts.keep('item', 'Bring your card');
  mockIsLooking = true;
  await newRecordIds.keep('item', { id: 'only tried' });
  await drafts.settle('item', 'Only tried');
  mockIsLooking = false;
  expect(await drafts.read('item')).toBe('Bring your card');
  expect(await idUnder('item')).toBe('first');

  mockIsLooking = true;
  await drafts.settle('item', 'Bring your card');
  mockIsLooking = false;
  expect(await drafts.read('item')).toBeNull();
  expect(await idUnder('item')).toBeUndefined();
});

test('a photo goes once nothing on the phone tells of it, whoever wrote that', async () => {
  writeAs('maya');
  await drafts.keep(`intake-12:${PATIENT}`, JSON.stringify({ chartId: PATIENT }));
  await drafts.keep('report', JSON.stringify({ screenshot: { id: '1766590000000-x7f3k2a' } }));
  unsentStorage('owen', 'photo').keep('1', { file: `attached ${WOUND}` });
  unsentStorage('owen', 'text').keep('2', { pictures: [{ file: `${TEXT}_0` }] });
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
