import AsyncStorage from '@react-native-async-storage/async-storage';
import { defineTask } from 'expo-task-manager';
import { AppState } from 'react-native';

import { setFixHandler } from '../location/fixHandler';
import { LOCATION_TASK } from '../location/taskNames';

import { reloadApp } from './appUpdates';
import { openDatabase } from './database';

jest.mock('expo-task-manager', () => ({ defineTask: jest.fn() }));
const [, task] = jest.mocked(defineTask).mock.calls.find(([name]) => name === LOCATION_TASK)!;

const restart = jest.fn(async () => {});
const sendPosition = jest.fn(async () => {});
const reportPosition = () =>
  task({ data: { locations: [{}] }, error: null, executionInfo: { eventId: '1', taskName: LOCATION_TASK } });

/** A promise that a test ends. */
function makeWork() {
  let end = () => {};
  const work = new Promise<void>((resolve) => (end = resolve));
  return { work, end };
}

beforeEach(() => {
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

test('the app restarts between two positions and two writes, and goes on with its work if that fails', async () => {
  const database = await openDatabase('test.db', 'CREATE TABLE notes (text TEXT)');
  const position = makeWork();
  sendPosition.mockReturnValueOnce(position.work);
  void reportPosition();
  const failure = reloadApp().catch((error: Error) => error.message);
  await wait(5);
  expect(restart).not.toHaveBeenCalled();

  await reportPosition();
  expect(sendPosition).toHaveBeenCalledTimes(1);

  // The storage answers a read when all earlier writes have ended.
  const earlierWrites = makeWork();
  jest.mocked(AsyncStorage.getItem).mockImplementationOnce(() => earlierWrites.work.then(() => null));
  position.end();
  await wait(1);
  expect(restart).not.toHaveBeenCalled();
  const draft = AsyncStorage.setItem('draft', 'BP 120/80');
  const note = database.write(["INSERT INTO notes VALUES ('On our way')"]);
  earlierWrites.end();
  await wait(1);
  expect(restart).toHaveBeenCalledTimes(1);
  expect(await AsyncStorage.getItem('draft')).toBeNull();

  await wait(10);
  expect(await failure).toBe('The app has not restarted');
  await Promise.all([draft, note]);
  expect(await AsyncStorage.getItem('draft')).toBe('BP 120/80');
  expect(await database.read('SELECT text FROM notes')).toEqual([{ text: 'On our way' }]);
  await reportPosition();
  expect(sendPosition).toHaveBeenCalledTimes(2);
});

test('a phone that was locked during the download sends its positions, and the app restarts another time', async () => {
  AppState.currentState = 'background';
  restart.mockClear();
  sendPosition.mockClear();
  const failure = reloadApp().catch((error: Error) => error.message);
  await reportPosition();
  expect(sendPosition).toHaveBeenCalledTimes(1);
  await wait(1);
  expect(await failure).toBe('The app restarts only in front');
  expect(restart).not.toHaveBeenCalled();
  AppState.currentState = 'active';
});

test('a position that never arrives and a storage that fails hold up no restart for long', async () => {
  sendPosition.mockReturnValueOnce(new Promise(() => {}));
  jest.mocked(AsyncStorage.getItem).mockRejectedValueOnce(new Error('disk I/O error'));
  restart.mockRejectedValueOnce(new Error('No new code'));
  void reportPosition();
  const failure = reloadApp().catch((error: Error) => error.message);
  await wait(11);
  expect(await failure).toBe('No new code');
});
