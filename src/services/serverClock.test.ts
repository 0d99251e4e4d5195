/** @jest-environment node */
import AsyncStorage from '@react-native-async-storage/async-storage';

import { compareClocks, phoneClock } from './serverClock';

type ServerClock = typeof import('./serverClock');

const MINUTE = 60_000;

test.each<[string, number, Record<string, string>, number]>([
  ['is right', 0, {}, 0],
  ['is a little off', 4 * MINUTE, {}, 0],
  ['is fast', 65 * MINUTE, {}, 65],
  ['is slow', -130 * MINUTE, {}, -130],
  ["can't be told from an answer out of a cache", 65 * MINUTE, { age: '3900' }, 0],
])('the phone knows that its clock %s', (_, ahead, headers, minutesAhead) => {
  phoneClock.change({ minutesAhead: 0 });
  const date = new Date(Date.now() - ahead).toUTCString();
  compareClocks(new Response('', { headers: { date, ...headers } }));
  expect(phoneClock.current()).toEqual({ minutesAhead });
});

test.each([
  ['is still as wrong', 10, 65],
  ['was set back meanwhile', -50, 0],
])('without a network from the start, a clock that was fast %s', async (_, minutesLater, minutesAhead) => {
  jest.useFakeTimers({ now: new Date('2026-07-04T15:05:00Z') });
  compareClocks(new Response('', { headers: { date: 'Sat, 04 Jul 2026 14:00:00 GMT' } }));
  jest.setSystemTime(Date.now() + minutesLater * MINUTE);
  jest.resetModules();
  jest.doMock('@react-native-async-storage/async-storage', () => AsyncStorage);
  const restarted = jest.requireActual<ServerClock>('./serverClock');
  await restarted.recallClock();
  expect(restarted.phoneClock.current()).toEqual({ minutesAhead });
});
