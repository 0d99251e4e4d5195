import { waitFor } from '@testing-library/react-native';
import { AppState } from 'react-native';

import { keptUntilSent } from './keptUntilSent';

interface Pulse {
  rate: number;
}

/** A phone, and a server that can be out of reach. The server notes in whose name it got each pulse. */
function openPhone() {
  const server = {
    isReached: false,
    refuses: false,
    tries: 0,
    has: [] as [writer: string | null, rate: number][],
  };
  const pulses = keptUntilSent<Pulse>({
    kind: 'pulse',
    tag: '[Test]',
    async deliver({ rate }, id) {
      server.tries++;
      if (server.refuses) throw Object.assign(new Error('Not allowed'), { code: '42501' });
      if (!server.isReached) throw new TypeError('Network request failed');
      server.has.push([pulses.writer(), rate]);
      pulses.drop(id);
    },
  });
  return { server, pulses };
}

beforeAll(() => void jest.spyOn(console, 'warn').mockImplementation());

test('each finds their own again on a phone that two share, and it arrives once', async () => {
  const { server, pulses } = openPhone();
  for (const [writer, rate] of [
    ['maya', 131],
    ['grace', 97],
  ] as const) {
    const leave = pulses.follow(writer);
    pulses.keep(writer, { rate });
    expect(await pulses.send(writer)).toBe('kept');
    leave();
    expect(pulses.find(writer)).toBeUndefined();
  }
  server.isReached = true;
  for (const writer of ['grace', 'maya', 'grace']) {
    const before = server.has.length;
    const leave = pulses.follow(writer);
    if (before < 2) await waitFor(() => expect(server.has).toHaveLength(before + 1));
    leave();
  }
  expect(server.has).toEqual([
    ['grace', 97],
    ['maya', 131],
  ]);
});

test('what an administrator tries while they look on is not sent in their own name later', async () => {
  const { server, pulses } = openPhone();
  const stopLooking = pulses.follow(null);
  pulses.keep('tried', { rate: 80 });
  expect(await pulses.send('tried')).toBe('kept');
  stopLooking();
  server.isReached = true;
  const leave = pulses.follow('ada');
  pulses.keep('own', { rate: 60 });
  pulses.sendAll();
  await waitFor(() => expect(server.has).toEqual([['ada', 60]]));
  leave();
});

test('a lost answer is asked for again soon, and a server that is down ever more seldom', async () => {
  jest.useFakeTimers();
  const { server, pulses } = openPhone();
  const triesAfter = async (seconds: number) => {
    server.tries = 0;
    await jest.advanceTimersByTimeAsync(seconds * 1000);
    return server.tries;
  };
  const leave = pulses.follow('maya');
  await triesAfter(0);
  pulses.keep('lost', { rate: 88 });
  await pulses.send('lost');
  expect([await triesAfter(2), await triesAfter(60), await triesAfter(600)]).toEqual([1, 4, 20]);

  server.isReached = true;
  expect(await triesAfter(600)).toBe(1);
  expect(server.has).toEqual([['maya', 88]]);
  // The server has answered, so a later correction of this pulse doesn't count as late from the start.
  expect(pulses.late.current()).toEqual({ lost: false });
  leave();
  jest.useRealTimers();
});

test('what waits for its next try is sent as the app goes to the background, where timers rest', async () => {
  jest.useFakeTimers();
  const { server, pulses } = openPhone();
  const leave = pulses.follow('maya');
  await jest.advanceTimersByTimeAsync(0);
  pulses.keep('late', { rate: 92 });
  await pulses.send('late');
  server.refuses = true;
  pulses.keep('refused', { rate: 900 });
  await pulses.send('refused');

  Object.assign(server, { isReached: true, refuses: false });
  jest.mocked(AppState.addEventListener).mock.calls.forEach(([, tell]) => tell('background'));
  await jest.advanceTimersByTimeAsync(0);
  expect(server.has).toEqual([['maya', 92]]);
  expect(pulses.findUnsent()).toEqual(['refused']);
  leave();
  jest.useRealTimers();
});
