import { useFocusEffect } from '@react-navigation/native';
import { onlineManager, QueryClient, useQuery } from '@tanstack/react-query';
import { useCallback, useRef } from 'react';

import { useRefresh } from './useRefresh';

const queries = new QueryClient({
  defaultOptions: {
    queries: {
      // The data client has tried again by itself.
      retry: false,
      networkMode: 'always',
      refetchOnReconnect: true,
      refetchOnWindowFocus: false,
    },
  },
});
// Told of the connection's return, they load again. Until told of its loss they would believe in one.
queries.mount();
onlineManager.setOnline(globalThis.navigator?.onLine !== false);

/**
 * What a screen shows of the back end: loaded when it opens and again whenever it comes to the front. Screens that
 * name the same data share it, so the name must hold whose data it is.
 */
export function useLoaded<Data>(name: readonly string[], load: () => Promise<Data>) {
  const query = useQuery({ queryKey: name, queryFn: load }, queries);
  const { refetch } = query;

  const wasInFront = useRef(false);
  useFocusEffect(
    useCallback(() => {
      if (wasInFront.current) void refetch();
      wasInFront.current = true;
    }, [refetch]),
  );

  return {
    data: query.data,
    /** Only when there is nothing to show in its place. */
    failed: query.isError && query.data === undefined,
    ...useRefresh(refetch),
  };
}
