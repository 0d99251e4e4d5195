import { onlineManager, QueryClient } from '@tanstack/react-query';
import AsyncStorage from '@react-native-async-storage/async-storage';

import { isConnected, watchConnection } from '../connection';
import { drafts } from '../unsent/drafts';
import { KEPT_PREFIX } from '../phoneStore';
import { readStoredJson, storeJson } from '../storedJson';

import type { Feed, LiveChange } from './live';

/** The topic comes first (`shifts`), then whose and which, so that `changed` can say what to load again. */
export type ReadName = readonly [topic: string, ...rest: (string | number | boolean | null)[]];

/** What a screen can show of the back end. Services make them; `useLoaded` shows them. */
export interface Read<Data> {
  name: ReadName;
  /** Fails when it can't tell: an empty answer says that there is nothing. */
  load(): Promise<Data>;
  /** Loads again when these change. */
  follows?: readonly Feed[];
  /** Puts a live change into what shows, without a load. False when it can't. */
  take?: (change: LiveChange) => boolean;
  /** For a long list that a crowd changes: after a load for a change, the next change waits for so long. */
  pauseMs?: number;
  /** Live changes tell all there is to know of it: as long as they come, nobody who returns to it loads it again. */
  isToldWhole?: boolean;
  /** It also shows what no live change tells, such as what leaves a filter: whoever returns to it loads it again. */
  isToldInPart?: boolean;
  /** Stays on the phone, so that it shows without a network after a restart. Only for what JSON can hold. */
  isKept?: boolean;
}

/** A long list that comes in pages. The cursor is what the last page named as its `next`: a time, an id, a number. */
export interface PagedRead<Row> extends Pick<Read<Row[]>, 'name' | 'follows' | 'take' | 'pauseMs'> {
  loadPage(cursor: string | null): Promise<{ rows: Row[]; next: string | null }>;
}

/** For `pauseMs`: when a crowd checks in, or one opening after the other is filled. */
export const CROWD_PAUSE_MS = 10_000;

const TRIED_AGAIN_MS = 30_000;
/** Somebody sits in front of an empty screen. */
const EMPTY_TRIED_AGAIN_MS = 5_000;

export const queries = new QueryClient({
  defaultOptions: {
    queries: {
      // The data client has tried again by itself.
      retry: false,
      networkMode: 'always',
      refetchOnReconnect: true,
      refetchOnWindowFocus: false,
      // What could not be loaded comes by itself once the server answers again.
      refetchInterval({ state }) {
        if (hasNothingToShow(state)) return EMPTY_TRIED_AGAIN_MS;
        return state.status === 'error' ? TRIED_AGAIN_MS : false;
      },
    },
  },
});

/** From the first failure until an answer comes, also while it is being tried again. */
export function hasNothingToShow({ data, errorUpdateCount }: { data: unknown; errorUpdateCount: number }) {
  return data === undefined && errorUpdateCount > 0;
}

onlineManager.setEventListener((setOnline) => {
  setOnline(isConnected());
  return watchConnection(setOnline);
});
queries.mount();

/** After a write or an event: whatever shows of it loads again. `changed('shifts')`, `changed('shifts', userId)`. */
export function changed(...name: ReadName): void {
  const isFirstLoad =
    queries.isFetching({ queryKey: name, predicate: ({ state }) => !state.dataUpdatedAt }) > 0;
  const reloaded = queries.invalidateQueries({ queryKey: name });
  // A first load isn't begun anew, and may have asked before the change.
  if (isFirstLoad) void reloaded.then(() => queries.invalidateQueries({ queryKey: name }));
}

/** For `take`: whether this is true of what shows, or may soon be, as the first or another answer is on its way. */
export function mayShow<Data>(name: ReadName, has: (data: Data) => boolean): boolean {
  const state = queries.getQueryState<Data>(name);
  return state?.data === undefined || state.fetchStatus === 'fetching' || has(state.data);
}

/** The same for a list: whether the changed row is one of these. */
export const mayList = <Item>(name: ReadName, { row, old }: LiveChange, idOf: (item: Item) => unknown) =>
  mayShow<Item[]>(name, (items) => items.some((item) => idOf(item) === (row ?? old).id));

const ALL_TOLD_MS = 300;

/** The same after a write of many rows: by then the live connection has told of each, and they are loaded only once. */
export function manyChanged(...name: ReadName): void {
  setTimeout(() => changed(...name), ALL_TOLD_MS);
}

/** Ends with the loads that `changed` has begun, however often live events begin them anew. */
export function reloaded(...name: ReadName): Promise<void> {
  return queries.refetchQueries({ queryKey: name, fetchStatus: 'fetching' }, { cancelRefetch: false });
}

/** Of what a live connection kept right, since that was lost: it is older than its load only from now on. */
export function wasRightUntilNow(name: ReadName): void {
  const query = queries.getQueryCache().find({ queryKey: name, exact: true });
  if (!query) return;
  const { status, fetchStatus, isInvalidated } = query.state;
  if (status === 'success' && fetchStatus === 'idle' && !isInvalidated) {
    query.setState({ dataUpdatedAt: Date.now() });
  }
}

let generation = 0;

interface Kept<Data> {
  data: Data;
  loadedAt: number;
}

/** When the last load of each began, by a clock that nobody puts back: a phone's own may be put right at any moment. */
const begun = new Map<string, number>();

/** Whether it is being loaded, or has been, as it was then or later: whoever has changed it themselves loads it at once. */
export const hasBegunSince = (name: ReadName, moment: number) => (begun.get(keptKey(name)) ?? 0) > moment;

export const noteBegun = (name: ReadName) => void begun.set(keptKey(name), performance.now());

export async function loadAndKeep<Data>({ name, load, isKept }: Read<Data>): Promise<Data> {
  const before = generation;
  noteBegun(name);
  const data = await load();
  // Whoever has signed out since leaves nothing on the phone.
  if (isKept && generation === before) void storeJson(keptKey(name), { data, loadedAt: Date.now() });
  return data;
}

/** For a screen that will probably be opened next. Without an answer that screen asks again. */
export function loadAhead(read: Read<unknown>): void {
  void queries.prefetchQuery({ queryKey: read.name, queryFn: () => loadAndKeep(read) });
}

/** As the server has it now, also for whoever shows it already. Fails when the server can't be asked. */
export function loadNow<Data>(read: Read<Data>): Promise<Data> {
  return queries.fetchQuery({ queryKey: read.name, queryFn: () => loadAndKeep(read) });
}

/** Shows what the phone has kept, until the server answers. */
export async function showKept({ name }: Pick<Read<unknown>, 'name'>): Promise<void> {
  const before = generation;
  const kept = await readStoredJson<Kept<unknown>>(keptKey(name));
  if (!kept || generation !== before || queries.getQueryData(name) !== undefined) return;
  queries.setQueryData(name, kept.data, { updatedAt: kept.loadedAt });
  void queries.invalidateQueries({ queryKey: name, exact: true }, { cancelRefetch: false });
}

const OF_DRAFT = 'of a draft';

/** For `keep`: what belongs to a draft. Only the draft's writer finds it. A sign-out removes it unless the draft still waits. */
export const ofDraft = (key: string): ReadName => [OF_DRAFT, drafts.nameOf(key)];

/** Keeps something that its owner shows by itself, as if it were read. */
export function keep(name: ReadName, data: unknown): void {
  void storeJson(keptKey(name), { data, loadedAt: Date.now() });
}

/** Null when the phone has kept nothing. */
export async function readKept<Data>(name: ReadName): Promise<Data | null> {
  const before = generation;
  const kept = await readStoredJson<Kept<Data>>(keptKey(name));
  return kept && generation === before ? kept.data : null;
}

/** Nothing of one person may show to the next. */
export async function forgetReads(): Promise<void> {
  generation++;
  queries.clear();
  begun.clear();
  const keys = await AsyncStorage.getAllKeys();
  const ofDrafts = new Set((await drafts.listNames()).map((name) => keptKey([OF_DRAFT, name])));
  await AsyncStorage.multiRemove(keys.filter((key) => key.startsWith(KEPT_PREFIX) && !ofDrafts.has(key)));
}

/** Screens that a sign-out closes ask once more, as nobody: that this was refused is no news for the next person. */
export function forgetRefusals(): void {
  queries.removeQueries({ type: 'inactive', predicate: ({ state }) => hasNothingToShow(state) });
}

function keptKey(name: ReadName): string {
  return KEPT_PREFIX + JSON.stringify(name);
}
