import type { Database } from '@sentrova/api';

import type { LegacyUserId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { formatTime24 } from '@/lib/time/time24';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { queries, type Read } from '@/services/data/reads';
import { writeUnlessChanged } from '@/services/unsent/writeUnlessChanged';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

import { fetchChartRow } from '../charts/chart';
import { UNLESS_TO_GO } from '../charts/openCharts';
import { isMinor } from '../charts/rules/birthDates';
import { NAMELESS } from '../charts/rules/demographics';
import { compareAccounts } from './samePatient';

type ChartTable = Database['public']['Tables']['charts'];

/** The short chart that a unit begins for the patient of its call. */
export interface FieldChartRecord {
  id: string;
  bubbleId: string;
  wristbandId: string;
  /** The medical record number. */
  slug: string | null;
  incidentRecord: string | null;
  patientRecord: string | null;
  generalImpression: string | null;
  treatmentNotes: string | null;
  chiefComplaint: string | null;
  patientAge: string | null;
  patientSex: string | null;
  referenceEvent: string;
  /** The call sign of the unit that met the patient. */
  metByUnit: string | null;
  /** When the crew met the patient. */
  intakeTime: string | null;
  /** Whether a tent has taken over the patient. The next patient whom the unit brings is then somebody else. */
  isInTent: boolean;
  /** Whether the unit has several patients on the call who aren't in a tent yet. */
  isOneOfSeveral?: boolean;
  /** Whether somebody has asked to delete the chart, or it has been deleted. */
  isToGo: boolean;
}

/** What a unit can change in its chart. Texts are empty where nothing is known. */
export interface FieldChartPatch {
  patientName?: string;
  patientAge?: string;
  patientSex?: string;
  chiefComplaint?: string;
  generalImpression?: string;
  treatmentNotes?: string;
}

/** The call and the unit to which a patient belongs. */
export interface FieldCall {
  eventId: string;
  incidentId: string;
  /** The call sign. */
  unitIdSearchable: string;
}

export interface FieldChartInput extends FieldCall, FieldChartPatch {
  userId: LegacyUserId;
  patientFirstName?: string;
  patientLastName?: string;
  /** 1990-12-31 */
  patientDob?: string | null;
  patientType?: 'Sick' | 'Injured';
  /** Null if nobody has asked. */
  isAlert?: boolean | null;
  decisionalCapacity?: boolean | null;
  /** When the crew met the patient, if that isn't now: the chart may be sent later. */
  intakeTime?: string;
}

/**
 * The ids of a new chart. They are made once for what was entered, so that a form that is sent twice gives one chart and one
 * patient.
 */
export interface FieldChartIds {
  chart: string;
  chartBubble: string;
  patientBubble: string;
  wristband: string;
}

export const newFieldChartIds = (chart = randomUuid()): FieldChartIds => ({
  chart,
  chartBubble: generateNativeBubbleId(),
  patientBubble: patientOf(chart),
  wristband: generateWristbandId(),
});

/** The patient's legacy id. It is derived from the chart's id, which is all that the phone keeps over a restart. */
function patientOf(chart: string): string {
  const digits = chart.replaceAll('-', '');
  const number = parseInt(digits.slice(0, 10), 16);
  return `native_${String(number).padStart(13, '0')}_${parseInt(digits.slice(22), 16).toString(36)}`;
}

/** Without I, O, 0 and 1, which look alike. */
const WRISTBAND_LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

export function generateWristbandId(): string {
  const bytes = new Uint8Array(8);
  // Not every phone has a `crypto` object.
  if ('crypto' in globalThis) crypto.getRandomValues(bytes);
  else bytes.forEach((_, index) => (bytes[index] = Math.random() * 256));
  return Array.from(bytes, (byte) => WRISTBAND_LETTERS[byte % 32]).join('');
}

export function generateNativeBubbleId(): string {
  return `native_${Date.now()}_${Math.random().toString(36).slice(2, 10)}`;
}

interface NameInput {
  /** First and last name in one text. */
  patientName?: string;
  patientFirstName?: string;
  patientLastName?: string;
}

export function deriveFieldChartPatient({ patientName, patientFirstName, patientLastName }: NameInput) {
  const [firstWord = '', ...otherWords] = (patientName ?? '').trim().split(/\s+/);
  const firstName = patientFirstName?.trim() || firstWord || null;
  const lastName = patientLastName?.trim() || otherWords.join(' ') || null;
  const fullName = [firstName, lastName].filter(Boolean).join(' ') || null;
  return { firstName, lastName, fullName, displayName: fullName ?? NAMELESS };
}

const COLUMNS = `id, bubble_id, wristband_id, slug, incident_record, patient_record, general_impression, treatment_notes,
  chief_complaint, patient_age, patient_sex, reference_event, met_by_unit, intake_time, treatment_facility,
  deletion_status`;

type FieldChartRow = Pick<
  ChartTable['Row'],
  | 'id'
  | 'bubble_id'
  | 'wristband_id'
  | 'slug'
  | 'incident_record'
  | 'patient_record'
  | 'general_impression'
  | 'treatment_notes'
  | 'chief_complaint'
  | 'patient_age'
  | 'patient_sex'
  | 'reference_event'
  | 'met_by_unit'
  | 'intake_time'
  | 'treatment_facility'
  | 'deletion_status'
>;

export function toFieldChart(row: FieldChartRow): FieldChartRecord {
  return {
    id: row.id,
    bubbleId: row.bubble_id ?? '',
    wristbandId: row.wristband_id ?? '',
    slug: row.slug,
    incidentRecord: row.incident_record,
    patientRecord: row.patient_record,
    generalImpression: row.general_impression,
    treatmentNotes: row.treatment_notes,
    chiefComplaint: row.chief_complaint,
    patientAge: row.patient_age,
    patientSex: row.patient_sex,
    referenceEvent: row.reference_event ?? '',
    metByUnit: row.met_by_unit,
    intakeTime: row.intake_time,
    isInTent: Boolean(row.treatment_facility),
    isToGo: ['pending', 'approved'].includes(row.deletion_status ?? ''),
  };
}

const charts = () => getDataClient().from('charts');

/**
 * The chart of the patient whom a unit cares for. It is kept on the phone, so that the unit can show the patient's code
 * without a network. If a colleague on the unit has begun another patient's chart, everybody goes on with their own patient
 * until a tent has taken over.
 */
export function fieldChart(call: FieldCall): Read<FieldChartRecord | null> {
  const name = ['charts', 'of a call', call.eventId, call.incidentId, call.unitIdSearchable] as const;
  return {
    name,
    async load() {
      const open = await fetchFieldCharts(call);
      return patientInCare(open, queries.getQueryData<FieldChartRecord | null>(name)?.id);
    },
    follows: [{ table: 'charts', filter: `incident_record=eq.${call.incidentId}` }],
    isKept: true,
  };
}

/** A chart by its id, for the form in which a unit edits it. */
export const fieldChartById = (chartId: string): Read<FieldChartRecord | null> => ({
  name: ['charts', 'in the field', chartId],
  async load() {
    const { data } = await charts().select(COLUMNS).eq('id', chartId).maybeSingle().throwOnError();
    return data && toFieldChart(data);
  },
  follows: [{ table: 'charts', filter: `id=eq.${chartId}` }],
});

/** The charts of a unit's patients on a call, the newest first. */
const chartsOf = (call: FieldCall) =>
  charts()
    .select(COLUMNS)
    .eq('reference_event', call.eventId)
    .eq('met_by_unit', call.unitIdSearchable)
    .eq('incident_record', call.incidentId)
    .not('wristband_id', 'is', null)
    .or(UNLESS_TO_GO)
    .order('created_at', { ascending: false });

/** The unit's charts of the call whose patients haven't been discharged, the newest first. */
export async function fetchFieldCharts(call: FieldCall): Promise<FieldChartRecord[]> {
  const { data } = await chartsOf(call).is('discharge_time', null).throwOnError();
  return data.map(toFieldChart);
}

/** The chart to show: the one that shows already, or else the newest. Patients in a tent come last. */
function patientInCare(open: FieldChartRecord[], shownId?: string): FieldChartRecord | null {
  const withUnit = open.filter(({ isInTent }) => !isInTent);
  const charts = withUnit.length > 0 ? withUnit : open;
  const chart = charts.find(({ id }) => id === shownId) ?? charts[0];
  return chart ? { ...chart, isOneOfSeveral: withUnit.length > 1 } : null;
}

/**
 * A unit's charts of patients who have been discharged. From then on, nobody may read a chart just for being on the unit.
 */
export const finishedFieldCharts = (call: FieldCall): Read<FieldChartRecord[]> => ({
  name: ['charts', 'done of a call', call.eventId, call.incidentId, call.unitIdSearchable],
  async load() {
    const { data } = await chartsOf(call).not('discharge_time', 'is', null).throwOnError();
    return data.map(toFieldChart);
  },
  follows: [{ table: 'charts', filter: `incident_record=eq.${call.incidentId}` }],
});

/**
 * The newest chart of the call that has the user on its care team, whichever unit began it, until a tent has taken over the
 * patient.
 */
export async function fetchJoinedChart(
  { eventId, incidentId }: FieldCall,
  userId: LegacyUserId,
): Promise<FieldChartRecord | null> {
  const { data } = await charts()
    .select(COLUMNS)
    .eq('reference_event', eventId)
    .or(`incident_record.eq.${incidentId},linked_incident.eq.${incidentId}`)
    .contains('patient_care_team', [userId])
    .is('treatment_facility', null)
    .is('discharge_time', null)
    .or(UNLESS_TO_GO)
    .order('created_at', { ascending: false })
    .limit(1)
    .maybeSingle()
    .throwOnError();
  return data && toFieldChart(data);
}

/** Like `fetchJoinedChart`, but kept on the phone for use without a network. */
export const joinedChart = (call: FieldCall, userId: LegacyUserId): Read<FieldChartRecord | null> => ({
  name: ['charts', 'joined on a call', call.eventId, call.incidentId, userId],
  load: () => fetchJoinedChart(call, userId),
  follows: [{ table: 'charts', filter: `incident_record=eq.${call.incidentId}` }],
  isKept: true,
});

/** A patient of a call, whoever has begun the chart. A second unit can go on with this patient. */
interface PatientOfCall {
  id: string;
  name: string;
  /**
   * For example "Ana Ruiz, 61, Female, met at 21:05, discharged at 21:40". This also tells patients without a name apart.
   */
  about: string;
  isInTent: boolean;
  /** When the patient was discharged. */
  doneAt: string | null;
}

type Call = Pick<FieldCall, 'eventId' | 'incidentId'>;

/** A call's patients, the newest first. */
export async function fetchPatientsOfCall({ eventId, incidentId }: Call): Promise<PatientOfCall[]> {
  const { data } = await getDataClient()
    .from('chart_cards')
    .select(
      'id, slug, patient_name, patient_age, patient_sex, treatment_facility, intake_time, discharge_time',
    )
    .eq('event_id', eventId)
    .eq('incident_id', incidentId)
    .or(UNLESS_TO_GO)
    // Record numbers are given one after the other, so the highest is the newest.
    .order('slug', { ascending: false })
    .throwOnError();
  return data.map((card) => {
    const name = card.patient_name || NAMELESS;
    const met = card.intake_time && `met at ${formatTime24(card.intake_time)}`;
    const done = card.discharge_time && `discharged at ${formatTime24(card.discharge_time)}`;
    const number = /^unknown/i.test(name) ? card.slug : null;
    const facts = [name, card.patient_age, card.patient_sex, met, done, number];
    const about = facts.filter((fact) => fact !== null).join(', ');
    const isInTent = Boolean(card.treatment_facility);
    return { id: card.id, name, about, isInTent, doneAt: card.discharge_time };
  });
}

/** A call's patients who haven't been discharged. */
export const patientsOfCall = (call: Call): Read<PatientOfCall[]> => ({
  name: ['charts', 'patients of a call', call.eventId, call.incidentId],
  load: async () => (await fetchPatientsOfCall(call)).filter(({ doneAt }) => !doneAt),
  follows: [{ table: 'chart_cards', filter: `incident_id=eq.${call.incidentId}` }],
});

export async function createFieldChart(
  input: FieldChartInput,
  ids: FieldChartIds = newFieldChartIds(),
): Promise<FieldChartRecord> {
  const { userId } = input;
  const details = detailsOf(input);
  // The patient and the chart are each tried again on their own, since several answers may get lost.
  await sendAgainIfLost(() =>
    getDataClient()
      .from('patients')
      .upsert(
        {
          bubble_id: ids.patientBubble,
          first_last: deriveFieldChartPatient(input).fullName,
          first_name: details.patient_first_name,
          last_name: details.patient_last_name,
          age: ageIn(input),
          dob: details.patient_dob,
          gender: details.patient_sex,
          created_by: userId,
        },
        { onConflict: 'bubble_id', ignoreDuplicates: true },
      )
      .throwOnError(),
  );

  const { data: made } = await sendAgainIfLost(() =>
    charts()
      .upsert(
        {
          id: ids.chart,
          bubble_id: ids.chartBubble,
          wristband_id: ids.wristband,
          incident_record: input.incidentId,
          linked_incident: input.incidentId,
          arrival_method: 'field_contact',
          intake_time: input.intakeTime ?? serverNow(),
          intake_provider: userId,
          patient_care_team: [userId],
          reference_event: input.eventId,
          transport_unit_id: input.unitIdSearchable,
          created_by: userId,
          // The form doesn't ask for the triage level.
          triage_level: null,
          ...details,
        },
        { onConflict: 'id', ignoreDuplicates: true },
      )
      .select(COLUMNS)
      .maybeSingle()
      .throwOnError(),
  );
  // The answer to an earlier try got lost: the chart is there, with what others have written since.
  const known = () => charts().select(COLUMNS).eq('id', ids.chart).maybeSingle().throwOnError();
  const chart = made ?? (await sendAgainIfLost(known)).data;
  if (!chart) throw new Error(NOT_WITH_UNIT);
  return toFieldChart(chart);
}

/**
 * Adds what the user knows of a patient to a chart that was begun already, by somebody else or by a try whose answer got
 * lost. Only what the chart doesn't tell yet is filled in. `otherwise` says in words where the two differ.
 */
export async function joinFieldChart(
  chartId: string,
  input: Omit<FieldChartInput, keyof FieldCall>,
): Promise<{ chart: FieldChartRecord; otherwise: string[] }> {
  const known = await fetchChartRow(chartId);
  if (!known || toFieldChart(known).isToGo) {
    throw new Error('A colleague has just asked to delete this chart. Please try again.');
  }
  const second = detailsOf(input);
  // If the user hasn't chosen a patient type, these were only derived.
  if (!input.patientType) second.incident_type = second.patient_category = null;
  const { added, otherwise } = compareAccounts(known, second, known.chart_status === 'completed');
  const { patient_record, search_name } = second;
  const isNamed = 'patient_first_name' in added || 'patient_last_name' in added;
  const patch = { ...added, ...(isNamed && { patient_record, search_name }) };
  const isWritten =
    Object.keys(patch).length === 0 || (await writeUnlessChanged('charts', chartId, patch, known));
  if (!isWritten) throw new Error(NOT_WITH_UNIT);
  return { chart: toFieldChart({ ...known, ...patch }), otherwise };
}

function detailsOf(input: Omit<FieldChartInput, keyof FieldCall>) {
  const { firstName, lastName, fullName, displayName } = deriveFieldChartPatient(input);
  const { patientDob = null } = input;
  const kind = input.patientType ?? (input.chiefComplaint ? 'Sick' : null);
  return {
    patient_record: displayName,
    patient_first_name: firstName,
    patient_last_name: lastName,
    search_name: fullName?.toLowerCase() ?? null,
    chief_complaint: input.chiefComplaint || null,
    general_impression: input.generalImpression || null,
    treatment_notes: input.treatmentNotes || null,
    patient_age: input.patientAge || null,
    patient_dob: patientDob,
    patient_sex: input.patientSex || null,
    minor: isMinor({ dob: patientDob, age: ageIn(input) }),
    is_alert: input.isAlert ?? null,
    decisional_capacity_bool: input.decisionalCapacity ?? null,
    incident_type: kind as string | null,
    patient_category: kind as string | null,
  };
}

function ageIn({ patientAge }: FieldChartPatch): number | null {
  const age = parseInt(patientAge ?? '', 10);
  return Number.isNaN(age) ? null : age;
}

/** Writes the given values, also empty ones. With `asRead`, this fails if somebody else has changed them since. */
export async function updateFieldChart(
  chartId: string,
  { patientName, ...patch }: FieldChartPatch,
  asRead?: ChartTable['Row'],
): Promise<void> {
  const named = patientName === undefined ? null : deriveFieldChartPatient({ patientName });
  const columns: ChartTable['Update'] = {
    ...(named && {
      patient_record: named.displayName,
      patient_first_name: named.firstName,
      patient_last_name: named.lastName,
      search_name: named.fullName?.toLowerCase() ?? null,
    }),
    ...('patientAge' in patch && { patient_age: patch.patientAge || null }),
    ...('patientSex' in patch && { patient_sex: patch.patientSex || null }),
    ...('chiefComplaint' in patch && { chief_complaint: patch.chiefComplaint || null }),
    ...('generalImpression' in patch && { general_impression: patch.generalImpression || null }),
    ...('treatmentNotes' in patch && { treatment_notes: patch.treatmentNotes || null }),
  };
  if (Object.keys(columns).length === 0) return;
  if (!(await writeUnlessChanged('charts', chartId, columns, asRead))) throw new Error(NOT_WITH_UNIT);
}

const NOT_WITH_UNIT = 'This patient is no longer with your unit. Ask at the tent to change the chart.';
