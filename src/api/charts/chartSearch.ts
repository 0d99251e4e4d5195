import { containsText } from '@/lib/text/containsText';
import { getDataClient } from '@/services/supabaseData';

/** What is left out doesn't narrow the search. */
export interface ChartSearchCriteria {
  patientName?: string;
  /** The medical record number. */
  slug?: string;
  /** 1990-12-31 */
  dob?: string;
  /** Instants, as ISO texts. */
  fromDate?: string;
  toDate?: string;
  eventName?: string;
  limit?: number;
  offset?: number;
}

export interface ChartSearchResult {
  id: string;
  /** Imported, or made with this app. */
  source: 'sv4' | 'sv5';
  patientName: string;
  patientSex: string | null;
  patientAge: number | null;
  chiefComplaint: string;
  eventName: string | null;
  intakeTime: string | null;
  slug: string | null;
}

export interface ChartSearchPage {
  results: ChartSearchResult[];
  /** More charts match than these. */
  hasMore: boolean;
}

const LEGACY_ID = /^\d{13}x\d+$/;
const MOST_EVENTS = 100;
/** Only a day that stands for "not known" has more patients. */
const MOST_BORN_ON_A_DAY = 300;

/** The newest intake first. Fails when the charts can't be searched. */
export async function searchSupabaseCharts(criteria: ChartSearchCriteria): Promise<ChartSearchPage> {
  const { patientName, slug, dob, fromDate, toDate, eventName, limit = 25, offset = 0 } = criteria;
  const [eventIds, bornThen] = await Promise.all([
    eventName ? findEvents(eventName) : null,
    dob ? findBirthday(dob, patientName) : null,
  ]);
  if (eventIds?.length === 0 || bornThen?.length === 0) return { results: [], hasMore: false };

  let charts = getDataClient()
    .from('chart_cards')
    .select(
      `id, bubble_id, slug, patient_name, patient_age, patient_sex, chief_complaint, event_id, intake_time,
       chart:charts!inner (id)`,
    );
  if (patientName) charts = charts.or(containsText(['search_name'], patientName));
  if (slug) charts = charts.or(containsText(['slug'], slug));
  if (bornThen) charts = charts.in('id', bornThen);
  if (fromDate) charts = charts.gte('intake_time', fromDate);
  if (toDate) charts = charts.lte('intake_time', toDate);
  if (eventIds) charts = charts.in('event_id', eventIds);
  // One more than is shown tells whether there are more.
  const { data } = await charts
    .order('intake_time', { ascending: false, nullsFirst: false })
    .order('id')
    .range(offset, offset + limit)
    .throwOnError();

  const found = data.slice(0, limit);
  const eventNames = await fetchEventNames(found.flatMap(({ event_id }) => event_id ?? []));
  const results = found.map((row): ChartSearchResult => ({
    id: row.id,
    source: LEGACY_ID.test(row.bubble_id ?? '') ? 'sv4' : 'sv5',
    patientName: row.patient_name || 'Unknown',
    patientSex: row.patient_sex,
    patientAge: row.patient_age,
    chiefComplaint: row.chief_complaint ?? '',
    eventName: eventNames.get(row.event_id) ?? null,
    intakeTime: row.intake_time,
    slug: row.slug,
  }));
  return { results, hasMore: data.length > limit };
}

/** Cards don't tell dates of birth, and a filter on the chart beside each card would read all of them. */
async function findBirthday(dob: string, patientName?: string): Promise<string[]> {
  let charts = getDataClient()
    .from('charts')
    .select('id')
    .eq('patient_dob', dob)
    .not('is_deleted', 'is', true);
  if (patientName) charts = charts.or(containsText(['search_name'], patientName));
  const { data } = await charts
    .order('intake_time', { ascending: false, nullsFirst: false })
    .limit(MOST_BORN_ON_A_DAY)
    .throwOnError();
  return data.map(({ id }) => id);
}

async function findEvents(name: string): Promise<string[]> {
  const { data } = await getDataClient()
    .from('events')
    .select('bubble_id')
    .or(containsText(['event_name'], name))
    .order('start_date', { ascending: false })
    .limit(MOST_EVENTS)
    .throwOnError();
  return data.map(({ bubble_id }) => bubble_id);
}

/** Hits are worth showing without them too. */
async function fetchEventNames(ids: string[]): Promise<Map<string | null, string | null>> {
  if (ids.length === 0) return new Map();
  const { data } = await getDataClient()
    .from('events')
    .select('bubble_id, event_name')
    .in('bubble_id', [...new Set(ids)]);
  return new Map(data?.map(({ bubble_id, event_name }) => [bubble_id, event_name]));
}
