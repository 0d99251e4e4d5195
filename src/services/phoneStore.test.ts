import AsyncStorage from '@react-native-async-storage/async-storage';

import { dropAlerts, waitingAlerts } from './alertQueue';
import { drafts } from './unsent/drafts';
import { dropOldCopies } from './phoneStore';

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
