import { useIsFocused } from '@react-navigation/native';
import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef } from 'react';

import { watchAppReturn } from '@/services/appReturn';
import { followRead, isKeptRight } from '@/services/data/followRead';
import { hasNothingToShow, loadAndKeep, queries, showKept, type Read } from '@/services/data/reads';

import { useAwaited } from './settling';
import { useConnected } from './useConnected';
import { useRefresh } from './useRefresh';

/** Coming back from an editor that has just saved needs no further load. */
const FRESH_FOR_MS = 3_000;

export interface Loaded<Data> {
  data: Data | undefined;
  /** Only when there is nothing to show in its place. */
  failed: boolean;
  /** When what shows was loaded, if it can't be told to be still so. */
  oldSince: Date | null;
  isRefreshing: boolean;
  refresh: () => void;
}

/**
 * What a screen shows of the back end: loaded when it opens, whenever it comes to the front, and when it has changed.
 * Screens that name the same data share it. Nothing is loaded as long as there is no read.
 */
export function useLoaded<Data>(read: Read<Data> | null | undefined): Loaded<Data> {
  const { query, loaded } = useQueried(read);
  const reload = async () => (read && query.isSuccess && isKeptRight(read) ? undefined : query.refetch());
  useReloadInFront(reload, read ? query.dataUpdatedAt : Infinity, read?.follows);
  useAwaited(Boolean(read) && loaded.data === undefined && !loaded.failed);
  return loaded;
}

/** The same for what lies over the screens and belongs to none of them. */
export function useLoadedOverScreens<Data>(read: Read<Data> | null): Loaded<Data> {
  return useQueried(read).loaded;
}

function useQueried<Data>(read: Read<Data> | null | undefined) {
  const query = useQuery(
    { queryKey: read?.name ?? ['nothing'], queryFn: () => loadAndKeep(read!), enabled: Boolean(read) },
    queries,
  );
  useFollowed(read);
  const oldSince = useOldSince(query);
  const refreshing = useRefresh(query.refetch);
  return { query, loaded: { data: query.data, failed: hasNothingToShow(query), oldSince, ...refreshing } };
}

interface Answer {
  data: unknown;
  dataUpdatedAt: number;
  isError: boolean;
}

export function useOldSince({ data, dataUpdatedAt, isError }: Answer): Date | null {
  const isConnected = useConnected();
  const isOld = data !== undefined && (isError || !isConnected);
  return isOld ? new Date(dataUpdatedAt) : null;
}

export function useFollowed(
  read: Pick<Read<unknown>, 'name' | 'follows' | 'take' | 'isKept'> | null | undefined,
) {
  const start = useEffectEvent(() => {
    if (read!.isKept) void showKept(read!);
    return followRead(read!);
  });
  const key = read && JSON.stringify(read.name);
  useEffect(() => (key ? start() : undefined), [key]);
}

export function useReloadInFront(
  refetch: () => Promise<unknown>,
  loadedAt: number,
  follows: Read<unknown>['follows'],
): void {
  const wasInFront = useRef(false);
  const reload = useEffectEvent(() => {
    if (wasInFront.current && Date.now() - loadedAt > FRESH_FOR_MS) void refetch();
    wasInFront.current = true;
  });
  const isFocused = useIsFocused();
  const isFollowed = Boolean(follows?.length);
  useEffect(() => {
    if (!isFocused) return;
    reload();
    // The phone may have been in a pocket for hours. What is followed looks after itself.
    return isFollowed ? undefined : watchAppReturn(() => reload());
  }, [isFocused, isFollowed]);
}
