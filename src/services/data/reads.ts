import { onlineManager, QueryClient } from '@tanstack/react-query';
import AsyncStorage from '@react-native-async-storage/async-storage';

import { isConnected, watchConnection } from '../connection';
import { drafts } from '../unsent/drafts';
import { KEPT_PREFIX } from '../phoneStore';
import { readStoredJson, storeJson } from '../storedJson';

import type { Feed, LiveChange } from './live';

/** The topic comes first (`shifts`), then whose and which, so that `changed` can say what to load again. */
export type ReadName = readonly [topic: string, ...rest: (string | number | boolean | null)[]];

/** Data of the back end that a screen can show, for example with `useLoaded`. */
export interface Read<Data> {
  name: ReadName;
  /** Fails when the data can't be read: an empty answer means that there is none. */
  load(): Promise<Data>;
  /** Loads again when these change. */
  follows?: readonly Feed[];
  /** Handles a live change without a load. False when only a load will do. */
  take?: (change: LiveChange) => boolean;
  /** For a long list that many people change at once: when a change has caused a load, the next change waits this long. */
  pauseMs?: number;
  /** The live connection reports every change of this data. While it stands, coming back to a screen needs no new load. */
  isToldWhole?: boolean;
  /**
   * Some changes of this data aren't reported, such as a row that leaves a filter. Coming back to a screen loads it again.
   */
  isToldInPart?: boolean;
  /** Stays on the phone, so that it shows without a network after a restart. Only for what JSON can hold. */
  isKept?: boolean;
}

/** A long list that comes in pages. The cursor is what the last page named as its `next`. */
export interface PagedRead<Row> extends Pick<Read<Row[]>, 'name' | 'follows' | 'take' | 'pauseMs'> {
  loadPage(cursor: string | null): Promise<{ rows: Row[]; next: string | null }>;
}

/** The `pauseMs` for times when a crowd checks in, or many openings are filled one after the other. */
export const CROWD_PAUSE_MS = 10_000;

const TRIED_AGAIN_MS = 30_000;
/** Shorter than usual, since somebody is looking at an empty screen. */
const EMPTY_TRIED_AGAIN_MS = 5_000;

export const queries = new QueryClient({
  defaultOptions: {
    queries: {
      // The data client already repeats requests that fail.
      retry: false,
      networkMode: 'always',
      refetchOnReconnect: true,
      refetchOnWindowFocus: false,
      // A read that failed is tried again until the server answers.
      refetchInterval({ state }) {
        if (hasNothingToShow(state)) return EMPTY_TRIED_AGAIN_MS;
        return state.status === 'error' ? TRIED_AGAIN_MS : false;
      },
    },
  },
});

/** Whether a read has failed and never had an answer, also while it is being tried again. */
export function hasNothingToShow({ data, errorUpdateCount }: { data: unknown; errorUpdateCount: number }) {
  return data === undefined && errorUpdateCount > 0;
}

onlineManager.setEventListener((setOnline) => {
  setOnline(isConnected());
  return watchConnection(setOnline);
});
queries.mount();

/**
 * Call this after a write or an event. Whatever shows the topic loads again: `changed('shifts')`, `changed('shifts',
 * userId)`.
 */
export function changed(...name: ReadName): void {
  const isFirstLoad =
    queries.isFetching({ queryKey: name, predicate: ({ state }) => !state.dataUpdatedAt }) > 0;
  const reloaded = queries.invalidateQueries({ queryKey: name });
  // A first load isn't started over, and may have asked the server before the change.
  if (isFirstLoad) void reloaded.then(() => queries.invalidateQueries({ queryKey: name }));
}

/** For `take`: whether `has` is true of the data on screen, or may be true of an answer that is on its way. */
export function mayShow<Data>(name: ReadName, has: (data: Data) => boolean): boolean {
  const state = queries.getQueryState<Data>(name);
  return state?.data === undefined || state.fetchStatus === 'fetching' || has(state.data);
}

/** For the `take` of a list: whether the changed row is in the list, or may be in an answer that is on its way. */
export const mayList = <Item>(name: ReadName, { row, old }: LiveChange, idOf: (item: Item) => unknown) =>
  mayShow<Item[]>(name, (items) => items.some((item) => idOf(item) === (row ?? old).id));

const ALL_TOLD_MS = 300;

/**
 * Like `changed`, after a write of many rows. It waits a moment for the live connection to report them, so that they are
 * loaded only once.
 */
export function manyChanged(...name: ReadName): void {
  setTimeout(() => changed(...name), ALL_TOLD_MS);
}

/** Resolves when the loads that `changed` began have ended, however often live events start them over. */
export function reloaded(...name: ReadName): Promise<void> {
  return queries.refetchQueries({ queryKey: name, fetchStatus: 'fetching' }, { cancelRefetch: false });
}

/**
 * Call this when a live connection is lost. It has kept the read up to date so far, so the data counts as loaded just now.
 */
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

/** When the last load of each read began, by `performance.now()`: the phone's own clock may be set back at any moment. */
const begun = new Map<string, number>();

/**
 * Whether a load of this read began after the given moment. Whoever saves a change loads at once, so the live event for the
 * same change needs no second load.
 */
export const hasBegunSince = (name: ReadName, moment: number) => (begun.get(keptKey(name)) ?? 0) > moment;

export const noteBegun = (name: ReadName) => void begun.set(keptKey(name), performance.now());

export async function loadAndKeep<Data>({ name, load, isKept }: Read<Data>): Promise<Data> {
  const before = generation;
  noteBegun(name);
  const data = await load();
  // If the user has signed out since, nothing is kept on the phone.
  if (isKept && generation === before) void storeJson(keptKey(name), { data, loadedAt: Date.now() });
  return data;
}

/** Loads the data of a screen that will probably be opened next. If that fails, the screen loads it itself. */
export function loadAhead(read: Read<unknown>): void {
  void queries.prefetchQuery({ queryKey: read.name, queryFn: () => loadAndKeep(read) });
}

/** Reads the data from the server now, also for screens that already show it. Fails when the server can't be asked. */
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

/**
 * For `keep`: what belongs to a draft, or to all drafts whose keys begin like this. Only the draft's writer finds it. A
 * sign-out removes it unless such a draft still waits.
 */
export const ofDraft = (key: string): ReadName => [OF_DRAFT, drafts.nameOf(key)];

/** Keeps data on the phone that a feature has put together itself. `readKept` gives it back. */
export function keep(name: ReadName, data: unknown): void {
  void storeJson(keptKey(name), { data, loadedAt: Date.now() });
}

/** Null when the phone has kept nothing. */
export async function readKept<Data>(name: ReadName): Promise<Data | null> {
  const before = generation;
  const kept = await readStoredJson<Kept<Data>>(keptKey(name));
  return kept && generation === before ? kept.data : null;
}

/** Removes what was read, so that the next person on this phone sees none of it. What belongs to a waiting draft stays. */
export async function forgetReads(): Promise<void> {
  generation++;
  queries.clear();
  begun.clear();
  const keys = await AsyncStorage.getAllKeys();
  const ofDrafts = (await drafts.listNames()).map((name) => keptKey([OF_DRAFT, name]));
  const isOfDraft = (key: string) => ofDrafts.some((own) => own.startsWith(key.slice(0, -'"]'.length)));
  await AsyncStorage.multiRemove(keys.filter((key) => key.startsWith(KEPT_PREFIX) && !isOfDraft(key)));
}

/**
 * Screens that a sign-out closes load once more without a session, and are refused. The next person needn't hear of that.
 */
export function forgetRefusals(): void {
  queries.removeQueries({ type: 'inactive', predicate: ({ state }) => hasNothingToShow(state) });
}

function keptKey(name: ReadName): string {
  return KEPT_PREFIX + JSON.stringify(name);
}
