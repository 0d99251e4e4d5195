import type { NetworkState } from 'expo-network';

const listeners = new Set<(state: NetworkState) => void>();
let state: NetworkState = { isConnected: true, isInternetReachable: true };

export const getNetworkStateAsync = async () => state;

export function addNetworkStateListener(listener: (state: NetworkState) => void) {
  listeners.add(listener);
  return { remove: () => void listeners.delete(listener) };
}

/** What a test lets happen to the phone's network. Android doesn't confirm each one that it has. */
export function setNetwork(isConnected: boolean, isInternetReachable = isConnected): void {
  state = { isConnected, isInternetReachable };
  listeners.forEach((listener) => listener(state));
}
