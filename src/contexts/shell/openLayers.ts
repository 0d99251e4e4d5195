import { useEffect } from 'react';

import { createStore } from '@/lib/state/store';

const layers = createStore({ open: 0 });
const count = (change: number) => layers.change({ open: layers.current().open + change });

export const isLayerOpen = () => layers.current().open > 0;
export const watchLayers = layers.subscribe;

/**
 * Counts a sheet or another layer as open while `isShown`. Questions that the app asks by itself wait until no layer is
 * open.
 */
export function useOpenLayer(isShown: boolean): void {
  useEffect(() => {
    if (!isShown) return;
    count(1);
    return () => count(-1);
  }, [isShown]);
}
