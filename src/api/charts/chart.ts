import type { Database } from '@sentrova/api';

import type { AccountId, LegacyUserId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { isConnected } from '@/services/connection';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { isWritten, writeUnlessChanged } from '@/services/unsent/writeUnlessChanged';
import { getCurrentAuthUserId, getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

import { fetchOwnProfileId } from '../ownProfile';

import { fillLegacyPatients } from './legacyPatients';

type ChartTable = Database['public']['Tables']['charts'];
export type ChartRow = ChartTable['Row'];
/** Column names with their new values. */
export type ChartPatch = ChartTable['Update'];

/** A patient and their care at an event. Instants and dates are ISO texts. */
export interface NativeChart {
  id: string;
  chiefComplaint: string;
  incidentType: string;
  /** Only imported charts have one; `triageLevel` counts first. */
  triageTag: string | null;
  triageLevel: string | null;
  patientAge: number | null;
  /** 1990-12-31 */
  patientDob: string | null;
  patientSex: string;
  patientRecord: string;
  /** The medical record number. */
  slug: string | null;
  patientFirstName: string | null;
  patientLastName: string | null;
  patientCareTeam: LegacyUserId[];
  intakeTime: string | null;
  intakeProvider: LegacyUserId;
  dischargeTime: string | null;
  arrivalMethod: string;
  arrivalStaffDetail: string;
  treatmentNotes: string | null;
  fieldReport: string | null;
  intakeNotes: string | null;
  /** What a crew in the field saw at first. */
  generalImpression: string | null;
  /** The event's legacy id, or an empty text. */
  referenceEvent: string;
  treatmentFacility: string | null;
  /** Null: nobody has asked. */
  isAlert: boolean | null;
  /** Null: nobody has asked. */
  decisionalCapacityBool: boolean | null;
  isFastTrack: boolean;
  patientType: string | null;
  minor: boolean;
  alcoholInvolved: boolean;
  drugsOnBoard: boolean;
  drugNames: string[];
  drugReportedBy: string | null;
  allergies: string | null;
  linkedUnit: string | null;
  linkedIncident: string | null;
  transferRequested: boolean;
  transferReason: string | null;
  transferNotes: string | null;
  pendingTransport: boolean;
  pendingTransportAt: string | null;
  transportLevel: string | null;
  consultRequested: boolean;
  wristbandId: string | null;
  seatLabel: string | null;
  zoneId: string | null;
  /** 'pending', 'approved' or 'rejected'. */
  deletionStatus: string | null;
  deletionRequestedBy: LegacyUserId | null;
  deletionRequestedAt: string | null;
  isDeleted: boolean;
  createdAt: string;
  disposition: string | null;
  transportUnitId: string | null;
  offsiteTransportAgency: string | null;
  offsiteTransportDestination: string | null;
  dispositionAt: string | null;
  dispositionSetBy: AccountId | null;
  dispositionCareSuggested: string | null;
  dispositionRefusalReason: string | null;
  dispositionLastSeenStatus: string | null;
  dispositionNarrative: string | null;
  dispositionPartiesNotified: string[];
  dispositionCapacityAck: boolean | null;
  patientDeceased: boolean;
  /** 'in_progress' or 'completed'. */
  chartStatus: string;
  chartCompletedAt: string | null;
  chartCompletedBy: AccountId | null;
  chartReviewRevisionRequested: boolean;
  destinationHospital: string | null;
  unknownDescriptor: string | null;
  identifyingMarks: string | null;
  unknownPseudonym: string | null;
  unknownPhotoUrl: string | null;
}

/** What a chart starts with, by column names. What is left out takes the table's default. */
export interface ChartIntake {
  chief_complaint?: string;
  incident_type?: string;
  patient_category?: string;
  patient_age?: number | null;
  patient_dob?: string | null;
  patient_sex?: string;
  patient_record: string;
  patient_first_name?: string;
  patient_last_name?: string;
  search_name: string;
  arrival_method?: string;
  arrival_staff_detail?: string | null;
  /** Null: nobody has asked. */
  is_alert?: boolean | null;
  decisional_capacity_bool?: boolean | null;
  intake_time: string;
  intake_provider: LegacyUserId;
  patient_care_team: LegacyUserId[];
  reference_event?: string;
  treatment_facility?: string;
  allergies?: string;
  linked_unit?: string;
  linked_incident?: string;
  is_fast_track?: boolean;
  patient_type?: string;
  minor?: boolean;
  /** Green when left out; null for a patient whose triage was skipped. */
  triage_level?: string | null;
  field_report?: string;
  treatment_notes?: string;
  fast_track_interventions?: string[];
  staff_department?: string;
  manager_notified?: boolean;
  discharge_time?: string;
  disposition?: string;
  unknown_descriptor?: string;
  identifying_marks?: string;
  unknown_pseudonym?: string;
  unknown_photo_url?: string;
}

export function mapRowToNativeChart(row: ChartRow): NativeChart {
  const age = parseInt(row.patient_age ?? '', 10);
  return {
    id: row.id,
    chiefComplaint: row.chief_complaint ?? '',
    incidentType: row.incident_type ?? '',
    triageTag: row.triage_tag,
    triageLevel: row.triage_level,
    patientAge: Number.isNaN(age) ? null : age,
    patientDob: row.patient_dob,
    patientSex: row.patient_sex ?? '',
    patientRecord: row.patient_record ?? '',
    slug: row.slug,
    patientFirstName: row.patient_first_name,
    patientLastName: row.patient_last_name,
    patientCareTeam: row.patient_care_team ?? [],
    intakeTime: row.intake_time,
    intakeProvider: row.intake_provider ?? '',
    dischargeTime: row.discharge_time,
    arrivalMethod: row.arrival_method ?? '',
    arrivalStaffDetail: row.arrival_staff_detail ?? '',
    treatmentNotes: row.treatment_notes,
    fieldReport: row.field_report,
    intakeNotes: row.intake_notes,
    generalImpression: row.general_impression,
    referenceEvent: row.reference_event ?? '',
    treatmentFacility: row.treatment_facility,
    isAlert: row.is_alert,
    decisionalCapacityBool: row.decisional_capacity_bool,
    isFastTrack: row.is_fast_track ?? false,
    patientType: row.patient_type,
    minor: row.minor ?? false,
    alcoholInvolved: row.alcohol_involved ?? false,
    drugsOnBoard: row.drugs_on_board ?? false,
    drugNames: row.drug_names ?? [],
    drugReportedBy: row.drug_reported_by,
    allergies: row.allergies,
    linkedUnit: row.linked_unit,
    linkedIncident: row.linked_incident,
    transferRequested: row.transfer_requested ?? false,
    transferReason: row.transfer_reason,
    transferNotes: row.transfer_notes,
    pendingTransport: row.pending_transport ?? false,
    pendingTransportAt: row.pending_transport_at,
    transportLevel: row.transport_level,
    consultRequested: row.consult_requested ?? false,
    wristbandId: row.wristband_id,
    seatLabel: row.seat_label,
    zoneId: row.zone_id,
    deletionStatus: row.deletion_status,
    deletionRequestedBy: row.deletion_requested_by,
    deletionRequestedAt: row.deletion_requested_at,
    isDeleted: row.is_deleted ?? false,
    createdAt: row.created_at ?? '',
    disposition: row.disposition,
    transportUnitId: isOnlyMetBy(row) ? null : row.transport_unit_id,
    offsiteTransportAgency: row.offsite_transport_agency,
    offsiteTransportDestination: row.offsite_transport_destination,
    dispositionAt: row.disposition_at,
    dispositionSetBy: row.disposition_set_by,
    dispositionCareSuggested: row.disposition_care_suggested,
    dispositionRefusalReason: row.disposition_refusal_reason,
    dispositionLastSeenStatus: row.disposition_last_seen_status,
    dispositionNarrative: row.disposition_narrative,
    dispositionPartiesNotified: Array.isArray(row.disposition_parties_notified)
      ? row.disposition_parties_notified
      : [],
    dispositionCapacityAck: row.disposition_capacity_ack || null,
    patientDeceased: row.patient_deceased ?? false,
    chartStatus: row.chart_status ?? 'in_progress',
    chartCompletedAt: row.chart_completed_at,
    chartCompletedBy: row.chart_completed_by,
    chartReviewRevisionRequested: row.chart_review_revision_requested ?? false,
    destinationHospital: row.destination_hospital,
    unknownDescriptor: row.unknown_descriptor,
    identifyingMarks: row.identifying_marks,
    unknownPseudonym: row.unknown_pseudonym,
    unknownPhotoUrl: row.unknown_photo_url,
  };
}

/** Until somebody enters who takes the patient to hospital, `transport_unit_id` names the crew that met them. */
const isOnlyMetBy = (row: ChartRow) =>
  !row.offsite_transport_agency && row.transport_unit_id === row.met_by_unit;

/** The form makes the id once: sent again, it stays one chart. */
export async function createChartNative(intake: ChartIntake, id = randomUuid()): Promise<{ id: string }> {
  await getDataClient()
    .from('charts')
    .upsert({ id, ...toNewChartRow(intake) }, { onConflict: 'id', ignoreDuplicates: true })
    .throwOnError();
  return { id };
}

export function toNewChartRow({ patient_age, ...intake }: ChartIntake): ChartTable['Insert'] {
  return {
    ...intake,
    patient_age: patient_age == null ? null : String(patient_age),
    created_by: intake.intake_provider,
    bubble_id: `native_${Date.now()}_${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`,
  };
}

/** Null if there is no such chart, or the user may not see it. Fails if the chart can't be read. */
export async function fetchChartById(chartId: string): Promise<NativeChart | null> {
  const row = await fetchChartRow(chartId);
  return row && chartOf(row);
}

export async function fetchChartRow(chartId: string): Promise<ChartRow | null> {
  const { data } = await getDataClient()
    .from('charts')
    .select('*')
    .eq('id', chartId)
    .maybeSingle()
    // Without a network, the request fails at once.
    .retry(isConnected())
    .throwOnError();
  return data;
}

export async function chartOf(row: ChartRow): Promise<NativeChart> {
  const chart = mapRowToNativeChart(row);
  await fillLegacyPatients([chart], [row]);
  return chart;
}

const BLOCKED =
  'Save was blocked — your account may not have permission to edit this chart. Pull to refresh and try again, or contact support.';

/** The patch must hold only changed columns, to keep what others write. For `asRead` see `writeUnlessChanged`. */
export async function updateChart(chartId: string, patch: ChartPatch, asRead?: ChartRow): Promise<true> {
  if (await sendAgainIfLost(() => writeUnlessChanged('charts', chartId, patch, asRead))) return true;
  console.warn('[supabaseCharts] updateChart: 0 rows updated — likely RLS denial or wrong chart id', chartId);
  throw new Error(BLOCKED);
}

/** Whether the chart already holds what a patch writes: perhaps only the answer to the patch got lost. */
export async function isPatched(chartId: string, patch: ChartPatch, asRead?: ChartRow): Promise<boolean> {
  const { data } = await getDataClient()
    .from('charts')
    .select(Object.keys(patch).join(','))
    .eq('id', chartId)
    .maybeSingle<Record<string, unknown>>()
    .throwOnError();
  const before: Record<string, unknown> = asRead ?? data ?? {};
  return (
    data !== null &&
    Object.entries(patch).every(([name, value]) => isWritten(value, data[name], before[name]))
  );
}

export type ChartTextColumn =
  | 'treatment_notes'
  | 'field_report'
  | 'intake_notes'
  | 'general_impression'
  | 'disposition_narrative'
  | 'arrival_staff_detail'
  | 'identifying_marks';

/** The code of `saveChartText`'s failure when somebody else has rewritten the text meanwhile. */
export const TEXT_CHANGED = 'PT409';

/**
 * Saves a text if the stored one is still `before`. Returns the text as it is stored now: an earlier try may have arrived,
 * and others may have added something since.
 */
export async function saveChartText(
  chartId: string,
  column: ChartTextColumn,
  text: string,
  before: string,
): Promise<string> {
  const { data } = await getDataClient()
    .rpc('save_chart_text', { p_chart_id: chartId, p_column: column, p_before: before, p_text: text })
    .throwOnError();
  return data;
}

export async function fetchChartColumn<Name extends keyof ChartRow>(
  chartId: string,
  column: Name,
): Promise<ChartRow[Name]> {
  const { data } = await getDataClient()
    .from('charts')
    .select(column)
    .eq('id', chartId)
    .single<Pick<ChartRow, Name>>()
    .retry(isConnected())
    .throwOnError();
  return data[column];
}

export const fetchChartText = async (chartId: string, column: ChartTextColumn): Promise<string> =>
  (await fetchChartColumn(chartId, column)) ?? '';

/** The server checks the chart, signs it with the caller and its own time, and logs that. */
export async function completeChartNative(
  chartId: string,
  completedBy: AccountId,
  completedAt = new Date().toISOString(),
): Promise<void> {
  await updateChart(chartId, {
    chart_status: 'completed',
    chart_completed_at: completedAt,
    chart_completed_by: completedBy,
  });
}

export async function isChartCompleted(chartId: string): Promise<boolean> {
  const { data } = await getDataClient()
    .from('charts')
    .select('chart_status')
    .eq('id', chartId)
    .maybeSingle()
    .throwOnError();
  return data?.chart_status === 'completed';
}

/** Whoever reopens a chart joins its care team. The server logs it. */
export async function reopenChart(chartId: string): Promise<void> {
  await updateChart(chartId, {
    chart_status: 'in_progress',
    chart_completed_at: null,
    chart_completed_by: null,
  });
}

/** Hands a chart back to the reviewers who asked for changes. That completes it. */
export async function resubmitRevisionNative(chartId: string): Promise<void> {
  const resubmission = {
    p_chart_id: chartId,
    p_provider_profile_id: await fetchOwnProfileId(),
    p_caller_auth_uid: await getCurrentAuthUserId(),
  };
  await sendAgainIfLost(() => getDataClient().rpc('qa_resubmit_chart', resubmission).throwOnError());
}

/** The server notifies people who can decide on the deletion. */
export async function requestChartDeletion(
  chart: Pick<NativeChart, 'id' | 'referenceEvent'>,
  requesterName: string,
): Promise<void> {
  const body = {
    chart_id: chart.id,
    event_id: chart.referenceEvent,
    requester_name: requesterName || 'Unknown',
  };
  await sendAgainIfLost(async () => {
    const { error } = await invokeEdgeFunction('request-chart-deletion', { body });
    if (error) throw error as Error;
  });
}

/** Only for users from level 5 on. */
export async function approveChartDeletion(chartId: string): Promise<void> {
  await updateChart(chartId, {
    is_deleted: true,
    deletion_status: 'approved',
    deletion_approved_by: await getCurrentAuthUserId(),
    deletion_approved_at: new Date().toISOString(),
  });
}

export async function rejectChartDeletion(chartId: string): Promise<void> {
  await updateChart(chartId, {
    deletion_status: 'rejected',
    deletion_requested_by: null,
    deletion_requested_at: null,
  });
}

export async function assignZone(chartId: string, zoneId: string, seatLabel: string): Promise<true> {
  return updateChart(chartId, { zone_id: zoneId, seat_label: seatLabel });
}
