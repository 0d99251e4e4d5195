import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network';

import { createStore } from '../lib/state/store';

import { watchAppReturn } from './appReturn';

/**
 * A network that answers nothing counts as one: only requests find that out. Android confirms those that reach the
 * internet. Behind a firewall, and on a venue's own, our server may answer all the same.
 */
const [NONE, UNCONFIRMED, CONFIRMED] = [0, 1, 2];

/** By then a phone has told an app that comes back what it missed, in whatever order. */
const TOLD_ALL_MS = 1_000;

const connection = createStore({ network: CONFIRMED });
let isWatching = false;

/** Whether the device has a network. */
export function isConnected(): boolean {
  watchDevice();
  return connection.current().network !== NONE;
}

/** Calls with each loss and each return, until the returned function is called. */
export function watchConnection(listener: (isConnected: boolean) => void): () => void {
  let known = isConnected();
  return connection.subscribe(() => {
    const now = isConnected();
    if (now !== known) listener((known = now));
  });
}

/** Calls each time the network is back, and once more when it is confirmed later. */
export function whenConnected(run: () => void): () => void {
  watchDevice();
  let known = connection.current().network;
  return connection.subscribe(() => {
    const before = known;
    known = connection.current().network;
    if (known > before) run();
  });
}

/**
 * The device is asked once somebody wants to know, and then tells by itself. An app that rests may be told of a loss last,
 * or have no network only because it rests, and hears no more of it: so it asks again on its return.
 */
function watchDevice(): void {
  if (isWatching) return;
  isWatching = true;
  const take = (state: NetworkState) => {
    const reached = state.isInternetReachable === false ? UNCONFIRMED : CONFIRMED;
    const network = state.isConnected === false ? NONE : reached;
    if (network !== connection.current().network) connection.change({ network });
  };
  const ask = () => void getNetworkStateAsync().then(take, () => {});
  addNetworkStateListener(take);
  ask();
  watchAppReturn(() => setTimeout(ask, TOLD_ALL_MS));
}
