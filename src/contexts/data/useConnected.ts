import { useSyncExternalStore } from 'react';

import { isConnected, watchConnection } from '@/services/connection';

/** Whether the device has a network. */
export function useConnected(): boolean {
  return useSyncExternalStore(watchConnection, isConnected, isConnected);
}
