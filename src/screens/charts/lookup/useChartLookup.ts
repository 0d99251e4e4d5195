import { useEffect, useEffectEvent, useRef, useState } from 'react';

import {
  beginLookup,
  isSilent,
  lookFurther,
  openStores,
  silentStores,
  type ChartLookupQuery,
  type Lookup,
  type Store,
} from '@/api/charts/chartLookup';
import { whenConnected } from '@/services/connection';

const NOTHING = beginLookup({});

/** Searches the current charts and the archive side by side, page by page. */
export function useChartLookup() {
  const [lookup, setLookup] = useState<Lookup>(NOTHING);
  const [asked, setAsked] = useState<readonly Store[]>([]);
  const newest = useRef<Lookup>(NOTHING);

  async function ask(stores: readonly Store[], from = lookup) {
    if (stores.length === 0) return;
    newest.current = from;
    setAsked(stores);
    const found = await lookFurther(from, stores);
    if (newest.current !== from) return;
    setLookup(found);
    setAsked([]);
  }

  const silent = silentStores(lookup);
  const open = openStores(lookup);
  const retry = () => ask(silent);

  const retryWhenBack = useEffectEvent(() => void (asked.length === 0 && retry()));
  useEffect(() => whenConnected(() => retryWhenBack()), []);

  return {
    results: lookup.hits,
    loadingSupabase: asked.includes('supabase'),
    loadingSv3: asked.includes('sv3'),
    supabaseError: silent.includes('supabase'),
    sv3Error: silent.includes('sv3'),
    hasFailed: isSilent(lookup),
    /** The next page of a store didn't load. `loadMore` asks for it again. */
    moreFailed: open.some((store) => lookup[store].hasFailed),
    hasMore: open.length > 0,
    search: (query: ChartLookupQuery) => {
      const begun = beginLookup(query);
      return ask(openStores(begun), begun);
    },
    loadMore: () => ask(open),
    /** Asks the stores again that didn't answer at all. */
    retry,
  };
}
