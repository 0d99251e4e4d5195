import { StackActions, useNavigation } from '@react-navigation/native';

import { addToCareTeam } from '@/api/charts/careTeam';
import { fetchChartRow, requestChartDeletion } from '@/api/charts/chart';
import type { OfCall } from '@/api/charts/uncharted';
import {
  createFieldChart,
  fetchFieldCharts,
  fetchPatientsOfCall,
  fieldChart,
  fieldChartById,
  joinFieldChart,
  NAMELESS,
  type FieldCall,
  type FieldChartIds,
  type FieldChartInput,
  type FieldChartRecord,
} from '@/api/crew/fieldChart';
import { addToNote, noteKey, sendNote } from '@/contexts/charts/notes';
import { isWaitingFor } from '@/contexts/charts/sendWaiting';
import { useAuth } from '@/contexts/session/AuthProvider';
import { showAlert } from '@/services/alert';
import { attempt } from '@/services/attempt';
import { whenConnected } from '@/services/connection';
import { sendAgainIfLost } from '@/services/data/lostAnswer';
import { changed, keep, queries, readKept } from '@/services/data/reads';
import { drafts } from '@/services/drafts';
import { navigationRef } from '@/services/navigation';
import { whoAsks } from '@/services/supabaseData';

import { callOf, fieldDraftOf, knownFieldChart, replaceTransferCode } from './patientOfCall';

/** As somebody has entered them. */
interface NewPatient extends Omit<FieldChartInput, keyof FieldCall> {
  writer: string;
}

interface BegunChart {
  id: string;
  patientRecord?: string | null;
  /** Of another unit on the call. */
  isOthers?: boolean;
  isInTent?: boolean;
  /** Its patient has been discharged, or is no longer the one in care. */
  isDone?: boolean;
}

/** The patient's chart that was begun already, if there is one. */
export interface Begun {
  chart: BegunChart | null;
  /** The call's charts, of whichever patients. */
  known: string[];
  /** The one of the same patient that was sent from here without an answer. It can be the same chart. */
  sent?: BegunChart;
}

/** Of a chart that was sent from here, until it is sure that nobody has begun an older one of the same patient. */
interface SentChart {
  call: OfCall;
  /** Those that the call had before. */
  known: string[];
  patient: NewPatient;
  /** Whoever sent it knows that it has arrived. */
  isAnswered?: boolean;
}

const sentChart = (chartId: string) => ['charts', 'sent from here', chartId] as const;

/**
 * Null when there is one, and nobody says whether it is of the same patient. What was sent from here without an answer is
 * asked about first, then all others in care at once: a call may have many patients.
 */
export async function findBegun(call: OfCall, ids: FieldChartIds): Promise<Begun | null> {
  const all = await findCharts(call);
  const known = all.map(({ id }) => id);
  const sent = new Map<string, SentChart>();
  for (const id of known) {
    const kept = await readKept<SentChart>(sentChart(id));
    if (kept && !kept.isAnswered) sent.set(id, kept);
  }
  if (known.includes(ids.chart)) return { chart: null, known: sent.get(ids.chart)?.known ?? known };

  const own = all.filter(({ id }) => sent.has(id)).map((chart) => [chart]);
  const others = all.filter(({ id, isDone }) => !isDone && !sent.has(id));
  for (const [first, ...more] of [...own, others]) {
    if (!first) continue;
    const before = sent.get(first.id);
    const chart = await askWhose([first, ...more], { isOwn: before !== undefined });
    if (!chart) return null;
    if (chart === 'another') {
      if (before) keep(sentChart(first.id), { ...before, isAnswered: true });
      continue;
    }
    // When theirs has gone meanwhile, the patient may be in an earlier one.
    if (!(await isStillSo(call, chart))) return findBegun(call, ids);
    if (!before) return { chart, known };
    const oldest = await findOldest(call, chart, before.known);
    return oldest && { chart: oldest, known, sent: chart };
  }
  return { chart: null, known };
}

/**
 * With a bad signal several people may begin a patient's chart before any is known to the others. The oldest stays: everybody
 * who has begun one is asked about those before theirs. Null when they don't say.
 */
async function findOldest(call: OfCall, own: BegunChart, known: string[]): Promise<BegunChart | null> {
  const charts = await sendAgainIfLost(() => findCharts(call));
  const at = charts.findIndex(({ id }) => id === own.id);
  // The tent goes on in theirs.
  if (charts[at]?.isInTent) return own;
  const older = charts.slice(at + 1 || charts.length);
  for (const chart of older.filter(({ id }) => !known.includes(id)).reverse()) {
    // By now its writer may be with the next patient.
    const answer = await askWhose([chart], { yours: charts[at] });
    if (!answer) return null;
    if (answer === 'another') continue;
    // Without a network, whoever goes into it is told.
    return (await isStillSo(call, chart).catch(() => true)) ? chart : findOldest(call, own, known);
  }
  return own;
}

/** Of the call, the newest first. */
async function findCharts(call: OfCall): Promise<BegunChart[]> {
  const [ofUnit, patients] = await Promise.all([
    fetchFieldCharts(callOf(call)),
    fetchPatientsOfCall(callOf(call)),
  ]);
  const isOfUnit = (id: string) => ofUnit.some((own) => own.id === id);
  return [
    ...patients.map(({ about, ...patient }) => ({
      ...patient,
      patientRecord: about,
      isOthers: !isOfUnit(patient.id),
    })),
    // Another call goes on with these patients.
    ...ofUnit
      .filter(({ id }) => !patients.some((patient) => patient.id === id))
      .map((chart) => ({ ...chart, isDone: false })),
  ];
}

/** While the question stood there, a colleague may have put the chart up for deletion, or discharged its patient. */
const isStillSo = async (call: OfCall, chart: BegunChart) =>
  (await sendAgainIfLost(() => findCharts(call))).some(
    ({ id, isDone }) => id === chart.id && isDone === chart.isDone,
  );

interface Created {
  chart: FieldChartRecord;
  /**
   * Answers the chart in which the patient stays: a colleague may have begun theirs at the same moment. It may take long, and
   * asks over what shows by then.
   */
  settle(): Promise<BegunChart>;
}

/**
 * Begins the patient's chart. What is known of them here goes into one that was begun already, under the user's name where
 * that tells something else.
 */
export function useCreatePatient() {
  const { user, userProfile } = useAuth();
  return async (
    call: OfCall,
    entered: Omit<NewPatient, 'userId' | 'writer'>,
    ids: FieldChartIds,
    { chart: theirs, known, sent }: Begun,
  ): Promise<Created> => {
    const writer = userProfile?.fullName || user!.firstName;
    const patient = { userId: user!.userId, writer, ...entered };
    if (theirs) {
      const chart = await goInto(call, theirs, ids.chart, patient);
      if (sent) keep(sentChart(sent.id), null);
      const settle = async () => {
        if (sent && sent.id !== theirs.id) await leave(call, sent, theirs, writer);
        return chart;
      };
      return { chart, settle };
    }

    const begun: SentChart = { call, known, patient };
    keep(sentChart(ids.chart), begun);
    const chiefComplaint = patient.chiefComplaint || call.incident.callType || undefined;
    const own = await createFieldChart({ ...callOf(call), ...patient, chiefComplaint }, ids);
    keep(sentChart(ids.chart), { ...begun, isAnswered: true });
    takeOver(call, own);
    return { chart: own, settle: () => joinOldest(own, begun) };
  };
}

/** Those about which somebody is being asked. */
const asked = new Set<string>();

/**
 * Answers the chart in which the patient stays. Whoever opens the one that they have begun is asked again what they haven't
 * answered since.
 */
export async function joinOldest(own: BegunChart, begun?: SentChart): Promise<BegunChart> {
  const asker = whoAsks();
  const sent = begun ?? (await readKept<SentChart>(sentChart(own.id)));
  if (!sent || asked.has(own.id)) return own;
  const { call } = sent;
  asked.add(own.id);
  try {
    const oldest = await findOldest(call, own, sent.known);
    if (!oldest) return own;
    let final = own;
    if (oldest !== own) {
      await leave(call, own, oldest, sent.patient.writer, async () => {
        const patient = await sendAgainIfLost(() => asCorrected(call, own.id, sent.patient));
        // By now the unit may be with its next patient.
        const isDone = oldest.isDone || knownFieldChart(call)?.id !== own.id;
        final = await sendAgainIfLost(() => goInto(call, { ...oldest, isDone }, own.id, patient));
      });
      // They were told why, and may try again.
      if (final === own) return own;
    }
    keep(sentChart(own.id), null);
    return final;
  } catch {
    // Whoever has just lost the network is asked once it is back.
    const stop = whenConnected(() => {
      stop();
      if (whoAsks() === asker) void joinOldest(own);
    });
    return own;
  } finally {
    asked.delete(own.id);
  }
}

/** The question may come long after the patient was entered. */
async function asCorrected({ incident }: OfCall, chartId: string, entered: NewPatient): Promise<NewPatient> {
  const now = await fetchChartRow(chartId);
  if (!now) return entered;
  return {
    ...entered,
    patientFirstName: now.patient_first_name ?? '',
    patientLastName: now.patient_last_name ?? '',
    patientName: '',
    patientAge: now.patient_age ?? '',
    patientDob: now.patient_dob,
    patientSex: now.patient_sex ?? '',
    patientType: entered.patientType && (now.incident_type as typeof entered.patientType),
    isAlert: now.is_alert,
    decisionalCapacity: now.decisional_capacity_bool,
    // The call's own is nobody's word.
    chiefComplaint: now.chief_complaint === incident.callType ? '' : (now.chief_complaint ?? ''),
    generalImpression: now.general_impression ?? '',
    treatmentNotes: now.treatment_notes ?? '',
  };
}

async function goInto(
  call: OfCall,
  { id, isDone }: BegunChart,
  leftId: string,
  patient: NewPatient,
): Promise<FieldChartRecord> {
  await addToCareTeam(id, patient.userId);
  const { chart, otherwise } = await joinFieldChart(id, patient);
  if (otherwise.length > 0)
    await addToNote(id, 'treatment_notes', `${patient.writer} noted: ${otherwise.join('. ')}.`, '\n');
  await leadFrom(call, leftId, id);
  if (isDone) {
    // The call's next patient is somebody else.
    changed('charts');
  } else {
    takeOver(call, chart);
    replaceTransferCode(call, leftId, chart);
  }
  return chart;
}

/** Known also without a network from now on. */
function takeOver(call: OfCall, chart: FieldChartRecord): void {
  const { name } = fieldChart(callOf(call));
  queries.setQueryData(name, chart);
  keep(name, chart);
  changed('charts');
}

/** Whether something for it is on this phone only. */
const isWaiting = async ({ incident }: OfCall, chartId: string) =>
  (await isWaitingFor(chartId)) || (await drafts.read(fieldDraftOf(incident.id, chartId))) !== null;

/** Whoever has opened the chart that can go, and written nothing there yet, finds themselves in the one that stays. */
async function leadFrom(call: OfCall, leftId: string, chartId: string): Promise<void> {
  if (await isWaiting(call, leftId)) return;
  const { name = '', params } = (navigationRef.isReady() && navigationRef.getCurrentRoute()) || {};
  const isOpen =
    ['FieldChart', 'ChartDetail'].includes(name) && (params as { chartId: string }).chartId === leftId;
  if (isOpen) navigationRef.dispatch(StackActions.replace(name, { ...params, chartId }));
}

/** Of a patient's two charts this one can go, unless somebody has gone on with it. */
function leave(call: OfCall, { id }: BegunChart, other: BegunChart, writer: string, join = async () => {}) {
  return attempt(
    async () => {
      await join();
      if (await isWaiting(call, id)) {
        throw new Error('You have documented more in yours meanwhile.');
      }
      if (!(await sendNote(noteKey(other.id, 'treatment_notes')))) {
        throw new Error('What you have entered isn’t in the other chart yet.');
      }
      const chart = { id, referenceEvent: call.incident.eventId };
      await requestChartDeletion(chart, writer, { only_as_begun: true });
    },
    {
      failureTitle: 'Still two charts',
      failureAdvice: `Bring what yours holds into the chart of ${other.patientRecord}, then have yours deleted.`,
    },
  );
}

export function useOpenFieldChart() {
  const { navigate } = useNavigation();
  const { user } = useAuth();
  return (call: OfCall, chart: FieldChartRecord) => {
    // Without a network there is nothing else to begin with.
    queries.setQueryData(fieldChartById(chart.id).name, chart);
    navigate('FieldChart', { chartId: chart.id, ...callOf(call), userId: user?.userId ?? '' });
    void joinOldest(chart);
  };
}

/**
 * Whoever closes the question has told nothing: two patients must not become one by that. The one about their own chart looks
 * different, as the next may follow it at once.
 */
function askWhose(
  charts: [BegunChart, ...BegunChart[]],
  { isOwn, yours }: { isOwn?: boolean; yours?: BegunChart },
): Promise<BegunChart | 'another' | null> {
  const title = isOwn ? 'Your first try has arrived' : 'Chart already started';
  const joined = isOwn
    ? 'What you have entered is then added to it.'
    : 'You then join their care team, which is logged, and what you have entered is added to it.';
  const [{ patientRecord, isOthers, isDone }, ...more] = charts;
  // Which unit discharged them isn't known.
  const unit = isDone ? 'A' : isOthers ? 'Another' : 'Your';
  const who = isOwn ? 'You have begun' : `${unit} unit has`;
  const whose = isDone ? `${patientRecord}, who has been discharged since` : patientRecord;
  const same = yours ? ` as yours, ${yours.patientRecord}` : '';
  const question =
    more.length > 0
      ? 'This call has several patients with a chart. Is yours one of them?'
      : `${who} a chart for this call: ${whose}. Is this the same patient${same}?`;
  return new Promise((resolve) =>
    showAlert(title, `${question} ${joined}`, [
      { text: 'Cancel', style: 'cancel', onPress: () => resolve(null) },
      ...charts.map((chart) => ({
        text: more.length > 0 ? (chart.patientRecord ?? NAMELESS) : 'Same patient',
        onPress: () => resolve(chart),
      })),
      // On a small phone nobody says so before they have seen all.
      { text: 'Another patient', onPress: () => resolve('another') },
    ]),
  );
}
