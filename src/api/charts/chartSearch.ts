import { isLegacyId } from '@/lib/ids';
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

/** The newest intake first. Fails when the charts can't be searched. */
export async function searchSupabaseCharts(criteria: ChartSearchCriteria): Promise<ChartSearchPage> {
  const { limit = 25, offset = 0 } = criteria;
  const { data } = await getDataClient()
    .rpc('find_charts', {
      p_name: criteria.patientName || undefined,
      p_slug: criteria.slug || undefined,
      p_dob: criteria.dob || undefined,
      p_from: criteria.fromDate || undefined,
      p_to: criteria.toDate || undefined,
      p_event_name: criteria.eventName || undefined,
      // One more than is shown tells whether there are more.
      p_limit: limit + 1,
      p_offset: offset,
    })
    .throwOnError();
  const results = data.slice(0, limit).map((row): ChartSearchResult => ({
    id: row.id,
    source: isLegacyId(row.bubble_id ?? '') ? 'sv4' : 'sv5',
    patientName: row.patient_name || 'Unknown',
    patientSex: row.patient_sex,
    patientAge: row.patient_age,
    chiefComplaint: row.chief_complaint ?? '',
    eventName: row.event_name,
    intakeTime: row.intake_time,
    slug: row.slug,
  }));
  return { results, hasMore: data.length > limit };
}
