import AsyncStorage from '@react-native-async-storage/async-storage';
import { defineTask } from 'expo-task-manager';
import { fetchUpdateAsync } from 'expo-updates';
import { AppState } from 'react-native';

import { blockAutoReload } from '../autoReload';
import { setFixHandler } from '../location/fixHandler';
import { LOCATION_TASK } from '../location/taskNames';

import { downloadUpdate, reloadApp } from './appUpdates';
import { openDatabase } from './database';

jest.mock('expo-task-manager', () => ({ defineTask: jest.fn() }));
jest.mock('expo-updates', () => ({ fetchUpdateAsync: jest.fn() }));
const [, task] = jest.mocked(defineTask).mock.calls.find(([name]) => name === LOCATION_TASK)!;

const restart = jest.fn(async () => {});
const sendPosition = jest.fn(async () => {});
const reportPosition = () =>
  task({ data: { locations: [{}] }, error: null, executionInfo: { eventId: '1', taskName: LOCATION_TASK } });

const openNotes = () => openDatabase('test.db', 'CREATE TABLE IF NOT EXISTS notes (text TEXT)');

/** A promise that a test ends. */
function makeWork() {
  let end = () => {};
  const work = new Promise<void>((resolve) => (end = resolve));
  return { work, end };
}

beforeEach(() => {
  restart.mockClear();
  sendPosition.mockClear();
  jest.useFakeTimers({ doNotFake: ['setImmediate', 'nextTick', 'queueMicrotask'] });
  Object.assign(globalThis.expo, { reloadAppAsync: restart });
  setFixHandler(sendPosition);
});
afterEach(() => jest.useRealTimers());

/** Lets time pass, and the work that it brings. */
async function wait(seconds: number) {
  for (let passed = 0; passed < seconds; passed += 0.5) {
    await jest.advanceTimersByTimeAsync(500);
    await new Promise(setImmediate);
  }
}

test('the app restarts between two positions and two transactions, and goes on with its work if that fails', async () => {
  const database = await openNotes();
  const position = makeWork();
  sendPosition.mockReturnValueOnce(position.work);
  void reportPosition();
  const failure = reloadApp().catch((error: Error) => error.message);
  await wait(5);
  expect(restart).not.toHaveBeenCalled();

  await reportPosition();
  expect(sendPosition).toHaveBeenCalledTimes(1);

  position.end();
  await wait(1);
  expect(restart).toHaveBeenCalledTimes(1);
  const note = database.write(["INSERT INTO notes VALUES ('On our way')"]);
  await AsyncStorage.setItem('draft', 'BP 120/80');
  expect(await AsyncStorage.getItem('draft')).toBe('BP 120/80');

  await wait(10);
  expect(await failure).toBe('The app has not restarted');
  await note;
  expect(await database.read('SELECT text FROM notes')).toEqual([{ text: 'On our way' }]);
  await reportPosition();
  expect(sendPosition).toHaveBeenCalledTimes(2);
});

test.each([
  { before: 0, since: 0, outcome: 'No new code' },
  { before: 1, since: 0, outcome: 'No new code' },
  { before: 1, since: 1, outcome: 'No new code' },
  { before: 0, since: 1, outcome: 'Something unsaved has been opened' },
])(
  'a restart holds up nothing while a download runs: $before unsaved before it, $since since',
  async (row) => {
    const download = makeWork();
    jest.mocked(fetchUpdateAsync).mockReturnValueOnce(download.work as never);
    restart.mockRejectedValueOnce(new Error('No new code'));
    const database = await openNotes();
    const releases = Array.from({ length: row.before }, blockAutoReload);

    const downloaded = downloadUpdate();
    const failure = reloadApp().catch((error: Error) => error.message);
    await wait(60);
    await reportPosition();
    expect(sendPosition).toHaveBeenCalledTimes(1);
    expect(await database.write(["INSERT INTO notes VALUES ('On our way')"])).toBe(1);
    expect(restart).not.toHaveBeenCalled();

    releases.push(...Array.from({ length: row.since }, blockAutoReload));
    download.end();
    await downloaded;
    await wait(1);
    expect(await failure).toBe(row.outcome);
    releases.forEach((release) => release());
    restart.mockReset();
  },
);

test('a phone that was locked during the download sends its positions, and the app restarts another time', async () => {
  AppState.currentState = 'background';
  const failure = reloadApp().catch((error: Error) => error.message);
  await reportPosition();
  expect(sendPosition).toHaveBeenCalledTimes(1);
  await wait(1);
  expect(await failure).toBe('The app restarts only in front');
  expect(restart).not.toHaveBeenCalled();
  AppState.currentState = 'active';
});

test('a position that never arrives holds up no restart for long', async () => {
  sendPosition.mockReturnValueOnce(new Promise(() => {}));
  restart.mockRejectedValueOnce(new Error('No new code'));
  void reportPosition();
  const failure = reloadApp().catch((error: Error) => error.message);
  await wait(11);
  expect(await failure).toBe('No new code');
});
