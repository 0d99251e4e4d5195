import { showNotice } from '../push/devicePush';
import { getOwnClient } from '../supabaseData';

import { remindOnArrival } from './arrivalFence';

jest.mock('../push/devicePush', () => ({ showNotice: jest.fn(async () => {}) }));
jest.mock('../supabaseData', () => ({ getOwnClient: jest.fn() }));
jest.mock('./arrivalRegion', () => ({ leaveRegion: async () => {} }));

/** Android ends the task after this time. */
const TASK_MS = 15_000;
const shift = { clock_in: null, clock_out: null, status: 'Confirmed', shift_end_date: null };

afterEach(() => jest.useRealTimers());

test.each([
  [1, 'the server never answers', () => new Promise(() => {})],
  [1, 'the request fails', () => Promise.reject(new TypeError('Network request failed'))],
  [1, 'they have not checked in', async () => ({ data: shift })],
  [0, 'they have checked in', async () => ({ data: { ...shift, clock_in: '2026-03-05T18:00:00Z' } })],
])('whoever arrives gets %i reminders in time when %s', async (reminders, _, maybeSingle) => {
  const query = { select: () => query, eq: () => query, maybeSingle };
  jest.mocked(getOwnClient).mockReturnValue({ from: () => query } as never);
  jest.mocked(showNotice).mockClear();
  jest.useFakeTimers();
  const reminded = remindOnArrival('shift');
  await jest.advanceTimersByTimeAsync(TASK_MS);
  expect(showNotice).toHaveBeenCalledTimes(reminders);
  await reminded;
});
