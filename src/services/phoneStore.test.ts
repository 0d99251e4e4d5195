import AsyncStorage from '@react-native-async-storage/async-storage';

import { dropAlerts, waitingAlerts } from './alertQueue';
import { isAutoReloadBlocked } from './autoReload';
import { besideDrafts, drafts, writeAs } from './unsent/drafts';
import { findUnsentKinds, unsentStorage } from './unsent/unsentStorage';
import { dropOldCopies, phoneStorage, readWritten, tellIfFull } from './phoneStore';

const mockReturns = new Set<() => void>();
jest.mock('./appReturn', () => ({
  watchAppReturn(onReturn: () => void) {
    mockReturns.add(onReturn);
    return () => mockReturns.delete(onReturn);
  },
}));

const COPY = 'sentrova_read_["charts"]';
const UNSENT = 'sentrova_unsent_maya_message_1';
const copyFrom = (loadedAt: number) => JSON.stringify({ data: { loadedAt: 1 }, loadedAt });

beforeEach(async () => {
  await AsyncStorage.clear();
  jest.spyOn(console, 'error').mockImplementation();
});

test('what nobody has looked at for weeks goes, and nothing that was written here', async () => {
  const now = Date.parse('2026-06-20T12:00:00Z');
  const old = copyFrom(now - 15 * 86_400_000);
  const fresh = 'sentrova_read_["shifts"]';
  await AsyncStorage.multiSet([
    [COPY, old],
    [UNSENT, old],
    [fresh, copyFrom(now)],
    ['sentrova_theme_mode', 'dark'],
  ]);
  await dropOldCopies(now);
  expect([...(await AsyncStorage.getAllKeys())].sort()).toEqual(
    [fresh, UNSENT, 'sentrova_theme_mode'].sort(),
  );
});

test('a full phone gives up copies for a draft, and its writer hears when even that is not enough', async () => {
  const write = jest.spyOn(AsyncStorage, 'setItem');
  await AsyncStorage.multiSet([
    [COPY, copyFrom(Date.now())],
    [UNSENT, copyFrom(Date.now())],
  ]);
  write.mockRejectedValueOnce(new Error('database or disk is full (code 13)'));
  await drafts.keep('note', 'He is allergic to latex');
  expect(await drafts.read('note')).toBe('He is allergic to latex');
  expect(await AsyncStorage.getAllKeys()).not.toContain(COPY);
  expect(await AsyncStorage.getAllKeys()).toContain(UNSENT);
  expect(waitingAlerts()).toEqual([]);

  write.mockRejectedValue(new Error('database or disk is full (code 13)'));
  await drafts.keep('note', 'And to bees');
  await drafts.keep('note', 'And to bees.');
  expect(waitingAlerts().map(({ title }) => title)).toEqual(["Your phone's storage is full"]);
  dropAlerts();
  write.mockRestore();
});

test.each<[string, () => unknown]>([
  ['the user comes back to the app', () => mockReturns.forEach((onReturn) => onReturn())],
  ['something else finds room', () => drafts.keep('report', 'A flat tire')],
  ['something else goes', () => drafts.drop('report')],
  ['somebody signs in', tellIfFull],
])('what finds no room waits for its writer, and is stored when %s', async (_when, makeRoom) => {
  let isFull = true;
  jest.mocked(AsyncStorage.setItem).mockImplementation(async (key, text) => {
    if (isFull) throw new Error('database or disk is full (code 13)');
    await AsyncStorage.multiSet([[key, text]]);
  });
  const entries = unsentStorage<number>('maya', 'entry');
  writeAs('maya');
  await besideDrafts.keep('intake', 'sent as 12');
  await drafts.keep('intake', 'Headache');
  await drafts.keep('note', 'Thrown away');
  await drafts.drop('note');
  entries.keep('pulse', 131);
  expect(await entries.readAll()).toEqual([['pulse', 131]]);
  expect(await readWritten()).toMatch(/Headache[^]*131/);
  expect([phoneStorage.current().isFull, isAutoReloadBlocked()]).toEqual([true, true]);

  dropAlerts();
  writeAs('grace');
  expect([await drafts.read('intake'), await findUnsentKinds('grace')]).toEqual([null, []]);
  tellIfFull();
  await drafts.read('intake');
  expect(waitingAlerts().map(({ title }) => title)).toEqual(["Your phone's storage is full"]);
  dropAlerts();

  isFull = false;
  await makeRoom();
  writeAs('maya');
  expect([await drafts.read('intake'), await besideDrafts.read('intake')]).toEqual([
    'Headache',
    'sent as 12',
  ]);
  expect(await findUnsentKinds('maya')).toEqual(['entry']);
  expect([phoneStorage.current().isFull, isAutoReloadBlocked()]).toEqual([false, false]);
  const stored = JSON.stringify(await AsyncStorage.multiGet(await AsyncStorage.getAllKeys()));
  expect(stored).toMatch(/Headache/);
  expect(stored).toMatch(/131/);
  expect(stored).not.toMatch(/Thrown away/);
});
