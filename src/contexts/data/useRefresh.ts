/*
 * Reports a load as under way until it settles, whether it succeeds or fails.
 */
import { useState } from 'react';

export function useRefresh(load: () => Promise<unknown>) {
  const [isRefreshing, setRefreshing] = useState(false);

  function refresh() {
    setRefreshing(true);
    void load().finally(() => setRefreshing(false));
  }

  return { isRefreshing, refresh };
}
