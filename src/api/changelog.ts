import AsyncStorage from '@react-native-async-storage/async-storage';

import { messageOf } from '../lib/text/errorText';
import type { Read } from '../services/data/reads';
import { readStoredJson, storeJson } from '../services/storedJson';
import { ensureDataAuthReady, getDataClient } from '../services/supabaseData';

export interface ChangelogEntry {
  id: string;
  version: string;
  /** YYYY-MM-DD */
  date: string;
  category: string;
  title: string;
  description: string;
  tags: string[];
}

export interface ChangelogFilter {
  /** Left out, or "all", for every one. */
  category?: string;
  version?: string;
  searchTerm?: string;
}

/** The notes of one version, the newest first. */
export interface ChangelogGroup {
  version: string;
  entries: ChangelogEntry[];
  /** Of the newest. */
  date: string;
}

const CACHE_KEY = 'sentrova_changelog_cache_v1';
const MAX_ENTRIES = 1000;

/** Newest first. */
let entries: ChangelogEntry[] = [];
let loading: Promise<void> | null = null;
let failure: unknown = null;

/** Fails only when the phone has none either. */
export const releaseNotes: Read<ChangelogEntry[]> = {
  name: ['changelog'],
  async load() {
    const loaded = await loadChangelog();
    if (loaded.length === 0 && failure) throw failure;
    return loaded;
  },
};

/** Loads the release notes once per run. Without a connection there are those that the phone has kept. */
async function loadChangelog(): Promise<ChangelogEntry[]> {
  if (entries.length === 0) {
    loading ??= load().finally(() => {
      loading = null;
    });
    await loading;
  }
  return entries;
}

async function load(): Promise<void> {
  entries = await readCache();
  try {
    const fetched = await fetchEntries();
    failure = null;
    if (fetched.length === 0) return;
    entries = fetched;
    await storeJson(CACHE_KEY, { entries, lastUpdated: Date.now() });
  } catch (error) {
    failure = error;
    console.warn('[Changelog] Refresh failed:', messageOf(error));
  }
}

async function fetchEntries(): Promise<ChangelogEntry[]> {
  await ensureDataAuthReady();
  const { data, error } = await getDataClient()
    .from('changelog')
    .select('id, published_at, category, title, description, tags, version')
    .in('platform', ['mobile', 'both'])
    .order('published_at', { ascending: false })
    .limit(MAX_ENTRIES);
  if (error) throw error;
  return data.map((row) => ({
    id: row.id,
    version: row.version ?? 'Unversioned',
    date: row.published_at.slice(0, 10),
    category: row.category,
    title: row.title,
    description: row.description,
    tags: row.tags ?? [],
  }));
}

async function readCache(): Promise<ChangelogEntry[]> {
  const stored = await readStoredJson<{ entries?: ChangelogEntry[] }>(CACHE_KEY);
  return Array.isArray(stored?.entries) ? stored.entries : [];
}

export async function clearChangelogCache(): Promise<void> {
  await AsyncStorage.removeItem(CACHE_KEY).catch(() => {});
}

/** The newest release note, whichever update is installed. */
export async function getOtaReleaseNotes(): Promise<ChangelogEntry | null> {
  return (await loadChangelog())[0] ?? null;
}

export function filterEntries(entries: readonly ChangelogEntry[], filter: ChangelogFilter): ChangelogEntry[] {
  const { category = 'all', version = '', searchTerm = '' } = filter;
  const needle = searchTerm.trim().toLowerCase();
  return entries.filter(
    (entry) =>
      (category === 'all' || entry.category === category) &&
      (version === '' || entry.version === version) &&
      [entry.title, entry.description, ...entry.tags].some((text) => text.toLowerCase().includes(needle)),
  );
}

/** The version with the newest note comes first. */
export function groupByVersion(entries: readonly ChangelogEntry[]): ChangelogGroup[] {
  const versions = new Map<string, ChangelogEntry[]>();
  for (const entry of entries) versions.set(entry.version, [...(versions.get(entry.version) ?? []), entry]);
  return [...versions]
    .map(([version, notes]) => {
      const sorted = notes.sort(newestFirst);
      return { version, entries: sorted, date: sorted[0]!.date };
    })
    .sort(newestFirst);
}

const newestFirst = (a: { date: string }, b: { date: string }) => b.date.localeCompare(a.date);
