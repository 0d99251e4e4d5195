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

/**
 * Data that is newer than this isn't loaded again when a screen comes to the front, as after an editor that has just saved.
 */
const FRESH_FOR_MS = 3_000;
/** How long most data counts as new while the live connection reports its changes. */
const FOLLOWED_FOR_MS = 60_000;

export interface Loaded<Data> {
  data: Data | undefined;
  /** Whether loading has failed and there is nothing to show. */
  failed: boolean;
  /** When the shown data was loaded, if the last load failed or there is no network. */
  oldSince: Date | null;
  isRefreshing: boolean;
  refresh: () => void;
}

/**
 * Loads data of the back end for a screen: when the screen opens, when the data has changed, and when the screen comes to
 * the front with data that may be old. Screens that name the same data share it. Without a read, nothing is loaded.
 */
export function useLoaded<Data>(read: Read<Data> | null | undefined): Loaded<Data> {
  const { query, loaded } = useQueried(read);
  useReloadInFront(query, read);
  useAwaited(Boolean(read) && loaded.data === undefined && !loaded.failed);
  return loaded;
}

/** Like `useLoaded`, for what lies over the screens and belongs to none of them. */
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

/**
 * Whether to load once the network is back. The live connection then reloads the data it follows, but nobody should wait for
 * that in front of an empty screen.
 */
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
    // The live connection may have broken unnoticed.
    if (age > freshFor(query, read) || !(await stillStands())) void query.refetch();
  });
  const isFocused = useIsFocused();
  const isFollowed = Boolean(read?.follows?.length);
  useEffect(() => {
    if (!isFocused) return;
    void reload();
    // The phone may have been in a pocket for hours. Data that a live connection follows is then loaded anyway.
    return isFollowed ? undefined : watchAppReturn(() => void reload());
  }, [isFocused, isFollowed]);
}

function freshFor({ isSuccess }: Reloadable, read: Followed): number {
  if (!isSuccess || read.isToldInPart || !isKeptRight(read)) return FRESH_FOR_MS;
  return read.isToldWhole ? Infinity : FOLLOWED_FOR_MS;
}
