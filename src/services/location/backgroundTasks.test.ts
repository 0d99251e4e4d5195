import { defineTask } from 'expo-task-manager';

import { clearOldNotices } from '../push/devicePush';

import { holdPositions } from './backgroundTasks';
import { setFixHandler } from './fixHandler';
import { LOCATION_TASK } from './taskNames';

jest.mock('expo-task-manager', () => ({ defineTask: jest.fn() }));
jest.mock('../push/devicePush', () => ({ clearOldNotices: jest.fn() }));

test('a position also clears old notices, and its task and a restart of the app wait for that', async () => {
  const [, task] = jest.mocked(defineTask).mock.calls.find(([name]) => name === LOCATION_TASK)!;
  let endClearing = () => {};
  jest.mocked(clearOldNotices).mockReturnValue(new Promise((resolve) => (endClearing = resolve)));
  const sendPosition = jest.fn(async () => {});
  setFixHandler(sendPosition);

  const ended: string[] = [];
  const executionInfo = { eventId: '1', taskName: LOCATION_TASK };
  void task({ data: { locations: [{}] }, error: null, executionInfo }).then(() => ended.push('task'));
  jest.useFakeTimers();
  void holdPositions().then(() => ended.push('hold'));
  await jest.advanceTimersByTimeAsync(5_000);
  expect(sendPosition).toHaveBeenCalledTimes(1);
  expect(ended).toEqual([]);

  endClearing();
  await jest.advanceTimersByTimeAsync(1_000);
  expect(ended).toEqual(['task', 'hold']);
});
