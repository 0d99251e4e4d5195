import { mergeCalls } from './mergeCalls';

test('what is asked together is one run, and soon, also on a phone whose clock is put back meanwhile', async () => {
  jest.useFakeTimers();
  const run = jest.fn();
  const { ask, stop } = mergeCalls(run, 400);
  const minute = () => jest.advanceTimersByTimeAsync(60_000);
  ask();
  ask();
  jest.setSystemTime(Date.now() - 60 * 60_000);
  await minute();
  expect(run).toHaveBeenCalledTimes(1);
  ask();
  stop();
  await minute();
  expect(run).toHaveBeenCalledTimes(1);
});
