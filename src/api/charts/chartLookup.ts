import type { UserProfile } from '../userProfile';

import { searchSupabaseCharts, type ChartSearchCriteria, type ChartSearchResult } from './chartSearch';
import { searchSv3Charts, type LegacyChart } from './legacyCharts';

export type ChartLookupQuery = Omit<ChartSearchCriteria, 'limit' | 'offset'>;

/** Texts as typed, and days such as 1990-12-31; empty while not given. */
export interface LookupForm {
  patientName: string;
  slug: string;
  dob: string;
  fromDate: string;
  toDate: string;
  eventName: string;
}

interface ArchiveHit extends Omit<ChartSearchResult, 'id' | 'source'> {
  source: 'sv3';
  bubbleId: string;
}
export type LookupHit = ChartSearchResult | ArchiveHit;

/** The current charts, and the archive of older ones. */
export type Store = 'supabase' | 'sv3';

interface Progress {
  /** Where the store's next page starts; null if there is none. */
  next: number | null;
  /** Whether the last request for a page has failed. */
  hasFailed: boolean;
}

/** How far a search has come. */
export interface Lookup extends Record<Store, Progress> {
  query: ChartLookupQuery;
  hits: LookupHit[];
}

const PAGE = 25;
const AUDITOR_LEVEL = 3;

export function mayLookUpCharts(profile: UserProfile | null): boolean {
  return profile !== null && profile.levelNumber >= AUDITOR_LEVEL && Boolean(profile.chartAuditing);
}

/** Null without a name, a record number or a date of birth: dates and an event only narrow a search. */
export function lookupQuery(form: LookupForm): ChartLookupQuery | null {
  const query: ChartLookupQuery = {
    patientName: form.patientName.trim(),
    slug: form.slug.trim(),
    dob: form.dob,
    fromDate: form.fromDate && new Date(`${form.fromDate}T00:00:00.000`).toISOString(),
    toDate: form.toDate && new Date(`${form.toDate}T23:59:59.999`).toISOString(),
    eventName: form.eventName.trim(),
  };
  if (!query.patientName && !query.slug && !query.dob) return null;
  return Object.fromEntries(Object.entries(query).filter(([, value]) => value));
}

/** The archive knows no record numbers: without a name or a date of birth it would answer with strangers. */
function storesFor(query: ChartLookupQuery): Store[] {
  return query.patientName || query.dob ? ['supabase', 'sv3'] : ['supabase'];
}

export function beginLookup(query: ChartLookupQuery): Lookup {
  const begin = (store: Store) => ({ next: storesFor(query).includes(store) ? 0 : null, hasFailed: false });
  return { query, hits: [], supabase: begin('supabase'), sv3: begin('sv3') };
}

/** Whether no store could answer with a first page. */
export function isSilent(lookup: Lookup): boolean {
  return silentStores(lookup).length === storesFor(lookup.query).length;
}

/** Stores that didn't even answer with a first page. */
export function silentStores(lookup: Lookup): Store[] {
  return storesOf(lookup, ({ next, hasFailed }) => hasFailed && next === 0);
}

/** Stores that have more to show, also where the last try failed. */
export function openStores(lookup: Lookup): Store[] {
  return storesOf(lookup, ({ next, hasFailed }) => next !== null && !(hasFailed && next === 0));
}

function storesOf(lookup: Lookup, test: (progress: Progress) => boolean): Store[] {
  return (['supabase', 'sv3'] as const).filter((store) => test(lookup[store]));
}

/** Adds the next page of these stores. One that fails keeps its place, for another try. */
export async function lookFurther(lookup: Lookup, stores: readonly Store[]): Promise<Lookup> {
  const further = async (store: Store) => {
    const { next } = lookup[store];
    if (next === null || !stores.includes(store)) return { hits: [], progress: lookup[store] };
    try {
      const page = await PAGES[store](lookup.query, next);
      return { hits: page.hits, progress: { next: page.next, hasFailed: false } };
    } catch {
      return { hits: [], progress: { next, hasFailed: true } };
    }
  };
  const [supabase, sv3] = await Promise.all([further('supabase'), further('sv3')]);
  return {
    query: lookup.query,
    hits: sortByIntakeDesc(withoutRepeats([...lookup.hits, ...supabase.hits, ...sv3.hits])),
    supabase: supabase.progress,
    sv3: sv3.progress,
  };
}

interface Page {
  hits: LookupHit[];
  next: number | null;
}

const PAGES: Record<Store, (query: ChartLookupQuery, start: number) => Promise<Page>> = {
  async supabase(query, offset) {
    const { results, hasMore } = await searchSupabaseCharts({ ...query, limit: PAGE, offset });
    return { hits: results, next: hasMore ? offset + PAGE : null };
  },
  async sv3({ patientName, eventName, fromDate, toDate, dob }, start) {
    const criteria = { patientName, eventName, fromDate, toDate, dob };
    const { charts, cursor, remaining } = await searchSv3Charts({ ...criteria, limit: PAGE, cursor: start });
    return { hits: charts.map(hitOf), next: remaining ? cursor : null };
  },
};

function hitOf(chart: LegacyChart): ArchiveHit {
  return {
    bubbleId: chart.bubbleId,
    source: 'sv3',
    patientName: chart.patientName,
    patientSex: chart.gender,
    patientAge: chart.age,
    chiefComplaint: chart.chiefComplaint ?? '',
    eventName: chart.eventName,
    intakeTime: chart.intakeTime,
    slug: null,
  };
}

export const keyOfHit = (hit: LookupHit): string =>
  hit.source === 'sv3' ? `sv3 ${hit.bubbleId}` : `chart ${hit.id}`;

/** A chart that is created between two pages moves others to the next page, where they come a second time. */
function withoutRepeats(hits: LookupHit[]): LookupHit[] {
  return [...new Map(hits.map((hit) => [keyOfHit(hit), hit])).values()];
}

function sortByIntakeDesc(hits: LookupHit[]): LookupHit[] {
  const timeOf = ({ intakeTime }: LookupHit) => (intakeTime ? Date.parse(intakeTime) : 0);
  return [...hits].sort((a, b) => timeOf(b) - timeOf(a));
}
