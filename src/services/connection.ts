import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network';

import { createStore } from '../lib/state/store';

import { watchAppReturn } from './appReturn';

/**
 * What the device says of its network. Android confirms a network that reaches the internet. An unconfirmed one counts as a
 * network too: our server may answer behind a firewall or in a venue's own network, and only a request can tell.
 */
const [NONE, UNCONFIRMED, CONFIRMED] = [0, 1, 2];

/** How long a phone takes to report what the app missed in the background. The reports come in any order. */
const TOLD_ALL_MS = 1_000;

const connection = createStore({ network: CONFIRMED });
let isWatching = false;

/** Whether the device has a network. */
export function isConnected(): boolean {
  watchDevice();
  return connection.current().network !== NONE;
}

/** Calls the listener each time the network is lost or comes back, until the returned function is called. */
export function watchConnection(listener: (isConnected: boolean) => void): () => void {
  let known = isConnected();
  return connection.subscribe(() => {
    const now = isConnected();
    if (now !== known) listener((known = now));
  });
}

/** Calls `run` each time the network comes back, and again if the phone later confirms that it reaches the internet. */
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
 * Asks the device about its network at the first use. From then on the device reports changes. An app in the background may
 * hear only of a loss, or have no network just because it is in the background, so it asks again when it comes back.
 *
 * A browser isn't asked: Chrome may wrongly say that it is offline, though the page itself has come from our server.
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
  if (globalThis.document) return;
  ask();
  watchAppReturn(() => setTimeout(ask, TOLD_ALL_MS));
}
