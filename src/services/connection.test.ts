import * as network from 'expo-network';
import { AppState } from 'react-native';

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

test('an app that was told of a loss last, while it rested, finds its network on the return', async () => {
  jest.useFakeTimers();
  jest.spyOn(network, 'getNetworkStateAsync').mockResolvedValue({ isConnected: true });
  setNetwork(false);
  expect(isConnected()).toBe(false);
  jest.mocked(AppState.addEventListener).mock.calls.forEach(([, tell]) => tell('active'));
  await jest.advanceTimersByTimeAsync(1_000);
  expect(isConnected()).toBe(true);
});

test('a browser that takes the computer for offline from the start counts as connected until it reports a loss', async () => {
  Object.assign(globalThis, { document: {} });
  jest.resetModules();
  const { setNetwork: report } =
    (await import('expo-network')) as unknown as typeof import('@/testing/__mocks__/expo-network');
  report(false);
  const inBrowser = await import('./connection');
  inBrowser.isConnected();
  await Promise.resolve();
  expect(inBrowser.isConnected()).toBe(true);
  report(false);
  expect(inBrowser.isConnected()).toBe(false);
});
