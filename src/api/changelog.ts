/*
 * Loads the release notes meant for phones, and searches and groups them in memory. `releaseNotes`
 * makes the only query; the two functions below it work on entries already loaded and leave the
 * array they are given as it was. Filtering has to come before grouping, since it takes single
 * entries and not groups.
 */
import type { Read } from '../services/data/reads';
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

/**
 * An entry must meet all the conditions given. An empty version or a blank search term excludes
 * nothing.
 */
export interface ChangelogFilter {
  /** Left out or "all" for all categories. */
  category?: string;
  version?: string;
  searchTerm?: string;
}

/** The notes of one version, the newest first. */
export interface ChangelogGroup {
  version: string;
  entries: ChangelogEntry[];
  /** The date of the newest note. */
  date: string;
}

/**
 * Since the query sorts the newest first, the oldest notes are the ones cut off beyond this
 * number.
 */
const MAX_ENTRIES = 1000;

/** The newest first. */
export const releaseNotes: Read<ChangelogEntry[]> = { name: ['changelog'], load: fetchEntries, isKept: true };

async function fetchEntries(): Promise<ChangelogEntry[]> {
  await ensureDataAuthReady();
  const { data, error } = await getDataClient()
    .from('changelog')
    .select('id, published_at, category, title, description, tags, version')
    .in('platform', ['mobile', 'both'])
    .order('published_at', { ascending: false })
    .limit(MAX_ENTRIES);
  // The client hands back a failed query as a value. Thrown here, it makes the read fail instead
  // of passing for an empty changelog.
  if (error) throw error;
  // Notes without a version share the group "Unversioned", and missing tags become an empty list
  // because `filterEntries` spreads them. The date is the text before the "T":
  // "2026-03-10T08:15:00" gives "2026-03-10", with no change to the phone's time zone.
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

export function filterEntries(entries: readonly ChangelogEntry[], filter: ChangelogFilter): ChangelogEntry[] {
  const { category = 'all', version = '', searchTerm = '' } = filter;
  const needle = searchTerm.trim().toLowerCase();
  // Each text is searched by itself, so a term that runs from the title into the description isn't
  // found.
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
  // Builds a new array each time, so the sorting below never reorders the caller's entries.
  for (const entry of entries) versions.set(entry.version, [...(versions.get(entry.version) ?? []), entry]);
  return [...versions]
    .map(([version, notes]) => {
      // A version is in the map only once it has a note, so there is a first one.
      const sorted = notes.sort(newestFirst);
      return { version, entries: sorted, date: sorted[0]!.date };
    })
    .sort(newestFirst);
}

/**
 * Serves entries and groups alike. Dates written as YYYY-MM-DD sort by time when compared as text.
 */
const newestFirst = (a: { date: string }, b: { date: string }) => b.date.localeCompare(a.date);
