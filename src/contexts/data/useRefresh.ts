import { useState } from 'react';

/** Loads again when the user pulls a list down or tries again after a failure. */
export function useRefresh(load: () => Promise<unknown>) {
  const [isRefreshing, setRefreshing] = useState(false);

  function refresh() {
    setRefreshing(true);
    void load().finally(() => setRefreshing(false));
  }

  return { isRefreshing, refresh };
}
