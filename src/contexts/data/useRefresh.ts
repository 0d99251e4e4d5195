import { useState } from 'react';

/** For pulling down and trying again. */
export function useRefresh(load: () => Promise<unknown>) {
  const [isRefreshing, setRefreshing] = useState(false);

  function refresh() {
    setRefreshing(true);
    void load().finally(() => setRefreshing(false));
  }

  return { isRefreshing, refresh };
}
