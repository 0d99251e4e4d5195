import type { LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { loadAhead, queries, type Read } from '@/services/data/reads';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

export type PatientType = 'injured' | 'sick';

/** One of the complaints that patients can be charted with. */
export interface ChiefComplaint {
  id: string;
  /** What the chart says. */
  label: string;
  patient_type: PatientType;
  /** The heading above it. */
  category: string;
  sort_order: number;
}

/** What a description may mean. */
export interface ComplaintClassification {
  match: string | null;
  confidence: 'high' | 'medium' | 'low';
  alternatives: string[];
}

const TOPIC = 'complaints';
const MINUTE_MS = 60_000;
const MOST_FREQUENT = 10;
const MOST_RECENT = 4;

queries.setQueryDefaults([TOPIC, 'catalogue'], { staleTime: 30 * MINUTE_MS });
queries.setQueryDefaults([TOPIC, 'used'], { staleTime: 2 * MINUTE_MS });

/** In the order in which they are offered. */
export const chiefComplaints = (patientType: PatientType): Read<ChiefComplaint[]> => ({
  name: [TOPIC, 'catalogue', patientType],
  load: () => fetchChiefComplaints(patientType),
  isKept: true,
});

/** What patients of this type come with most often. */
export const frequentComplaints = (patientType: PatientType): Read<string[]> => ({
  name: [TOPIC, 'used', patientType],
  load: () => fetchFrequentComplaints(patientType),
  isKept: true,
});

/** What the user charted last, for patients of either type. */
export const recentComplaints = (userId: LegacyUserId): Read<string[]> => ({
  name: [TOPIC, 'used', 'by', userId],
  load: () => fetchRecentComplaints(userId),
  isKept: true,
});

/** Loads the complaints before their picker opens. */
export function prefetchChiefComplaintData(userId: LegacyUserId | undefined): void {
  for (const patientType of ['injured', 'sick'] as const) {
    loadAhead(chiefComplaints(patientType));
    loadAhead(frequentComplaints(patientType));
  }
  if (userId) loadAhead(recentComplaints(userId));
}

export async function fetchChiefComplaints(patientType: PatientType): Promise<ChiefComplaint[]> {
  const { data } = await getDataClient()
    .from('chief_complaints')
    .select('id, label, patient_type, category, sort_order')
    .eq('patient_type', patientType)
    .eq('is_active', true)
    .order('sort_order')
    .throwOnError();
  return data as ChiefComplaint[];
}

export async function fetchFrequentComplaints(
  patientType: PatientType,
  limit = MOST_FREQUENT,
): Promise<string[]> {
  const { data } = await getDataClient()
    .rpc('get_frequent_complaints', { p_patient_type: patientType, p_limit: limit })
    .throwOnError();
  return data.map(({ complaint }) => complaint);
}

export async function fetchRecentComplaints(userId: LegacyUserId, limit = MOST_RECENT): Promise<string[]> {
  const { data } = await getDataClient()
    .rpc('get_recent_complaints', { p_user_id: userId, p_limit: limit })
    .throwOnError();
  return data.map(({ complaint }) => complaint);
}

/** Null if the server can't answer, which says nothing about the description. */
export async function classifyComplaint(
  text: string,
  patientType: PatientType,
): Promise<ComplaintClassification | null> {
  const { data, error } = await invokeEdgeFunction<ComplaintClassification>('classify-complaint', {
    body: { text, patient_type: patientType },
  });
  if (error) console.warn('[chiefComplaints] classifyComplaint error:', messageOf(error));
  return data;
}
