import * as network from 'expo-network';

import { lookBeforeTelling, sendAgainIfLost, sendInTurn } from './lostAnswer';

const { setNetwork } = network as unknown as typeof import('@/testing/__mocks__/expo-network');

beforeEach(() => setNetwork(true));

test('what got no answer is sent three times, also where one asks around another', async () => {
  const send = jest.fn(() => Promise.reject(new TypeError('Network request failed')));
  const sendAndTell = async () => {
    await sendAgainIfLost(send).catch((cause) => {
      throw new Error('Not saved', { cause });
    });
  };
  await expect(sendAgainIfLost(sendAndTell)).rejects.toThrow('Not saved');
  expect(send).toHaveBeenCalledTimes(3);
});

test('nobody waits for a look at the server where there is no network', async () => {
  const unanswered = { errorCode: 'unreachable' };
  const look = jest.fn(async () => 'done');
  expect(await lookBeforeTelling(unanswered, look)).toBe('done');
  setNetwork(false);
  expect(await lookBeforeTelling(unanswered, look)).toBeNull();
  expect(look).toHaveBeenCalledTimes(1);
});

test('a switch that is flipped back while its first answer is lost stays as it was flipped last', async () => {
  let stored = false;
  let isLost = true;
  const flip = (isOn: boolean) =>
    sendInTurn('switch', async () => {
      stored = isOn;
      if (!isLost) return;
      isLost = false;
      throw new TypeError('Network request failed');
    });
  await Promise.all([flip(true), flip(false)]);
  expect(stored).toBe(false);
});
