import { useState } from 'react';

/** For pulling down and trying again. */
export function useRefresh(load: () => Promise<unknown>) {
  const [isRefreshing, setRefreshing] = useState(false);

  async function refresh() {
    setRefreshing(true);
    await load();
    setRefreshing(false);
  }

  return { isRefreshing, refresh: () => void refresh() };
}
