import type { NetworkState } from 'expo-network';

const listeners = new Set<(state: NetworkState) => void>();
let state: NetworkState = { isConnected: true, isInternetReachable: true };

export const getNetworkStateAsync = async () => state;

export function addNetworkStateListener(listener: (state: NetworkState) => void) {
  listeners.add(listener);
  return { remove: () => void listeners.delete(listener) };
}

/**
 * Sets the state of the phone's network. Android may report a network that works as not reaching the internet, because it
 * couldn't confirm it.
 */
export function setNetwork(isConnected: boolean, isInternetReachable = isConnected): void {
  state = { isConnected, isInternetReachable };
  listeners.forEach((listener) => listener(state));
}
