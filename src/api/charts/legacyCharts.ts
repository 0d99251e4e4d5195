import type { Database } from '@sentrova/api';

import { containsName, containsText } from '@/lib/text/containsText';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

type Row = Database['public']['Tables']['sv3_charts']['Row'];

const TAG_COLORS = ['green', 'yellow', 'red'] as const;
export type TagColor = (typeof TAG_COLORS)[number];

/** A chart of the first generation. The archive is only read. */
export type LegacyChart = ReturnType<typeof mapRow>;

export interface LegacyChartPage {
  charts: LegacyChart[];
  /** Where the next page starts. */
  cursor: number;
  /** 1 if there are more charts, however many. */
  remaining: 0 | 1;
}

/** What is left out doesn't narrow the search. */
export interface LegacyChartCriteria {
  patientName?: string;
  eventId?: string;
  eventName?: string;
  /** Instants, as ISO texts. */
  fromDate?: string;
  toDate?: string;
  /** A day such as 1990-12-31, or its midnight in UTC. */
  dob?: string;
  limit?: number;
  cursor?: number;
}

/** Null when there is no such chart, or none that the user may see. */
export const legacyChart = (bubbleId: string): Read<LegacyChart | null> => ({
  name: ['charts', 'archive', bubbleId],
  load: () => fetchSv3ChartById(bubbleId),
});

export async function fetchSv3ChartById(bubbleId: string): Promise<LegacyChart | null> {
  const { data } = await getDataClient()
    .from('sv3_charts')
    .select('*')
    .eq('bubble_id', bubbleId)
    .maybeSingle()
    .throwOnError();
  return data && mapRow(data);
}

/** The newest intake first. Fails when the archive can't be searched. */
export async function searchSv3Charts(criteria: LegacyChartCriteria): Promise<LegacyChartPage> {
  const { patientName, eventId, eventName, fromDate, toDate, dob, limit = 25, cursor = 0 } = criteria;
  let found = getDataClient().from('sv3_charts').select('*');
  if (patientName) found = found.or(containsName(['patient_name'], patientName));
  if (eventId) found = found.eq('event_id', eventId);
  if (eventName) found = found.or(containsText(['event_name'], eventName));
  if (dob) found = found.eq('dob', dob.includes('T') ? dob : `${dob}T00:00:00.000Z`);
  if (fromDate) found = found.gte('intake_time', fromDate);
  if (toDate) found = found.lte('intake_time', toDate);
  // One more than is shown tells whether there are more.
  const { data } = await found
    .order('intake_time', { ascending: false, nullsFirst: false })
    .order('bubble_id')
    .range(cursor, cursor + limit)
    .throwOnError();

  const charts = data.slice(0, limit).map(mapRow);
  return { charts, cursor: cursor + charts.length, remaining: data.length > limit ? 1 : 0 };
}

export function fetchSv3ChartsForEvent(eventId: string, limit = 100, cursor = 0): Promise<LegacyChartPage> {
  return searchSv3Charts({ eventId, limit, cursor });
}

function mapRow(row: Row) {
  return {
    bubbleId: row.bubble_id,
    legacyId: row.legacy_id ?? 0,
    firstName: row.first_name,
    lastName: row.last_name,
    patientName: row.patient_name || 'Unknown',
    age: row.age,
    dob: row.dob,
    gender: row.gender,
    patientType: row.patient_type,
    patientCategory: row.patient_category,
    eventId: row.event_id,
    eventName: row.event_name,
    venueName: row.venue_name,
    treatmentArea: row.treatment_area,
    medicalUnitName: row.medical_unit_name,
    chiefComplaint: row.chief_complaint,
    generalImpression: row.general_impression,
    narrative: row.narrative,
    treatmentGiven: row.treatment_given,
    treatmentComments: row.treatment_comments,
    otcMedication: row.otc_medication,
    otcDosage: row.otc_dosage,
    tagColor: TAG_COLORS.find((color) => color === row.tag_color) ?? null,
    alsLevelOfCare: row.als_level_of_care,
    underTheInfluence: Boolean(row.under_the_influence),
    arrivalMethod: row.arrival_method,
    disposition: row.disposition,
    admit: Boolean(row.admit),
    refusedHospitalization: Boolean(row.refused_hospitalization),
    refusedHospitalizationTime: row.refused_hospitalization_time,
    refusalWitnessName: row.refusal_witness_name,
    hasRefusalSignature: Boolean(row.has_refusal_signature),
    intakePersonId: row.intake_person_id,
    intakePersonFirstName: row.intake_person_first_name,
    intakePersonLastName: row.intake_person_last_name,
    intakeProviderName: row.intake_provider_name || 'Unknown',
    primaryCaregiverId: row.primary_caregiver_id,
    cadNumber: row.cad_number,
    companyDepartment: row.company_department,
    intakeTime: row.intake_time,
    dischargeTime: row.discharge_time,
    updatedAt: row.updated_at,
  };
}
