/** @jest-environment node */
import { compareClocks, phoneClock } from './serverClock';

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
