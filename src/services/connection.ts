import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network';

import { createStore } from '../lib/state/store';

/** Whether the device has a network. A network that answers nothing counts as one: only requests find that out. */
const connection = createStore({ isConnected: true });
let isWatching = false;

export function isConnected(): boolean {
  watchDevice();
  return connection.current().isConnected;
}

/** Calls with each loss and each return, until the returned function is called. */
export function watchConnection(listener: (isConnected: boolean) => void): () => void {
  watchDevice();
  let known = connection.current().isConnected;
  return connection.subscribe(() => {
    const now = connection.current().isConnected;
    if (now !== known) listener((known = now));
  });
}

/** Calls each time the network is back. */
export function whenConnected(run: () => void): () => void {
  return watchConnection((isBack) => isBack && run());
}

/** The device is asked once somebody wants to know, for the rest of the run. */
function watchDevice(): void {
  if (isWatching) return;
  isWatching = true;
  const take = (state: NetworkState) => {
    const isConnected = state.isConnected !== false && state.isInternetReachable !== false;
    if (isConnected !== connection.current().isConnected) connection.change({ isConnected });
  };
  addNetworkStateListener(take);
  getNetworkStateAsync().then(take, () => {});
}
