import { useIsFocused } from '@react-navigation/native';
import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef } from 'react';

import { watchAppReturn } from '@/services/appReturn';
import { followRead, isKeptRight, type Followed } from '@/services/data/followRead';
import { stillStands } from '@/services/data/live';
import { hasNothingToShow, loadAndKeep, queries, showKept, type Read } from '@/services/data/reads';

import { useAwaited } from './settling';
import { useConnected } from './useConnected';
import { useRefresh } from './useRefresh';

/** Coming back from an editor that has just saved needs no further load. */
const FRESH_FOR_MS = 3_000;
/** As long as the live connection tells of changes. */
const FOLLOWED_FOR_MS = 60_000;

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
  useReloadInFront(query, read);
  useAwaited(Boolean(read) && loaded.data === undefined && !loaded.failed);
  return loaded;
}

/** The same for what lies over the screens and belongs to none of them. */
export function useLoadedOverScreens<Data>(read: Read<Data> | null): Loaded<Data> {
  return useQueried(read).loaded;
}

function useQueried<Data>(read: Read<Data> | null | undefined) {
  const query = useQuery(
    {
      queryKey: read?.name ?? ['nothing'],
      queryFn: () => loadAndKeep(read!),
      enabled: Boolean(read),
      refetchOnReconnect: loadsWithNetwork(read),
    },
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

export function useFollowed(read: Followed | null | undefined) {
  const start = useEffectEvent(() => {
    if (read!.isKept) void showKept(read!);
    return followRead(read!);
  });
  const key = read && JSON.stringify(read.name);
  useEffect(() => (key ? start() : undefined), [key]);
}

/** What is followed loads by itself once the network is back, but nobody should wait for that before an empty screen. */
export const loadsWithNetwork =
  (read: Pick<Followed, 'follows'> | null | undefined) =>
  ({ state }: { state: { data?: unknown } }) =>
    !read?.follows?.length || state.data === undefined;

interface Reloadable {
  isSuccess: boolean;
  dataUpdatedAt: number;
  refetch(): Promise<unknown>;
}

export function useReloadInFront(query: Reloadable, read: Followed | null | undefined): void {
  const wasInFront = useRef(false);
  const reload = useEffectEvent(async () => {
    const isReturn = wasInFront.current;
    wasInFront.current = true;
    const age = Date.now() - query.dataUpdatedAt;
    if (!read || !isReturn || age <= FRESH_FOR_MS) return;
    // A connection may have broken without a sign.
    if (age > freshFor(query, read) || !(await stillStands())) void query.refetch();
  });
  const isFocused = useIsFocused();
  const isFollowed = Boolean(read?.follows?.length);
  useEffect(() => {
    if (!isFocused) return;
    void reload();
    // The phone may have been in a pocket for hours. What is followed looks after itself.
    return isFollowed ? undefined : watchAppReturn(() => void reload());
  }, [isFocused, isFollowed]);
}

function freshFor({ isSuccess }: Reloadable, read: Followed): number {
  if (!isSuccess || read.isToldInPart || !isKeptRight(read)) return FRESH_FOR_MS;
  return read.isToldWhole ? Infinity : FOLLOWED_FOR_MS;
}
