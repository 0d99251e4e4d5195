import * as network from 'expo-network';

import { isConnected, watchConnection, whenConnected } from './connection';

const { setNetwork } = network as unknown as typeof import('@/testing/__mocks__/expo-network');

test('a network that Android has not confirmed counts as one, and what waits is sent again once it is', () => {
  const [tell, send] = [jest.fn(), jest.fn()];
  watchConnection(tell);
  whenConnected(send);
  setNetwork(false);
  expect([isConnected(), send.mock.calls.length]).toEqual([false, 0]);
  setNetwork(true, false);
  expect([isConnected(), send.mock.calls.length]).toEqual([true, 1]);
  setNetwork(true, true);
  expect(send).toHaveBeenCalledTimes(2);
  setNetwork(true, false);
  expect([isConnected(), send.mock.calls.length]).toEqual([true, 2]);
  expect(tell.mock.calls).toEqual([[false], [true]]);
});
