import { keepPreviousData, useInfiniteQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';

import { hasNothingToShow, noteBegun, queries, type PagedRead } from '@/services/data/reads';

import { loadsWithNetwork, useFollowed, useOldSince, useReloadInFront, type Loaded } from './useLoaded';
import { useRefresh } from './useRefresh';

export interface LoadedPages<Row> extends Loaded<Row[]> {
  /** Undefined at the end of the list, and while a page is being loaded. */
  loadMore: (() => void) | undefined;
  isLoadingMore: boolean;
}

/** How long the rows of one search stay while the next one loads. Any longer, and they would pass for its result. */
const STANDS_IN_MS = 400;

/** Like `useLoaded`, page by page. While another search loads, the rows of the last one stay for a moment. */
export function usePages<Row>(read: PagedRead<Row> | null | undefined): LoadedPages<Row> {
  const query = useInfiniteQuery(
    {
      queryKey: read?.name ?? ['nothing'],
      queryFn({ pageParam }) {
        // Loading all pages again also begins with the first one.
        if (pageParam === null) noteBegun(read!.name);
        return read!.loadPage(pageParam);
      },
      enabled: Boolean(read),
      initialPageParam: null as string | null,
      getNextPageParam: ({ next }) => next,
      placeholderData: keepPreviousData,
      refetchOnReconnect: loadsWithNetwork(read),
    },
    queries,
  );
  const { errorUpdateCount, hasNextPage, isFetchingNextPage, fetchNextPage } = query;
  // The last search's rows don't stand in for a search that has failed. If there were none, that says nothing about this
  // search.
  const isOfUse = errorUpdateCount === 0 && query.data?.pages.some(({ rows }) => rows.length > 0);
  const isLate = useIsLate(query.isPlaceholderData);
  const data = query.isPlaceholderData && (isLate || !isOfUse) ? undefined : query.data;
  useFollowed(read);
  useReloadInFront(query, read);
  const oldSince = useOldSince(query);

  return {
    data: data?.pages.flatMap(({ rows }) => rows),
    failed: hasNothingToShow({ data, errorUpdateCount }),
    oldSince,
    loadMore: hasNextPage && !isFetchingNextPage ? () => void fetchNextPage() : undefined,
    isLoadingMore: isFetchingNextPage,
    ...useRefresh(query.refetch),
  };
}

function useIsLate(isWaiting: boolean): boolean {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => setLate(true), STANDS_IN_MS);
    return () => {
      clearTimeout(timer);
      setLate(false);
    };
  }, [isWaiting]);
  return isLate;
}
