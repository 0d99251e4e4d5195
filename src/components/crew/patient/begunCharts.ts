import { useNavigation } from '@react-navigation/native';

import { addToCareTeam } from '@/api/charts/careTeam';
import { fetchChartRow, requestChartDeletion } from '@/api/charts/chart';
import { NAMELESS } from '@/api/charts/rules/demographics';
import { fieldDraftOf, keepOpened, type OfCall } from '@/api/charts/uncharted';
import {
  createFieldChart,
  fetchFieldCharts,
  fetchPatientsOfCall,
  fieldChart,
  fieldChartById,
  joinFieldChart,
  type FieldCall,
  type FieldChartIds,
  type FieldChartInput,
  type FieldChartRecord,
} from '@/api/crew/fieldChart';
import { addToNote, noteKey, refusalOf, sendNote } from '@/contexts/charts/notes';
import { isWaitingFor } from '@/contexts/charts/sendWaiting';
import { useAuth } from '@/contexts/session/AuthProvider';
import { explainError, UNREACHABLE_SENTENCE } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { whenConnected } from '@/services/connection';
import { isUnanswered, sendAgainIfLost } from '@/services/data/lostAnswer';
import { changed, keep, ownName, queries, readKept } from '@/services/data/reads';
import { drafts } from '@/services/drafts';
import { whoAsks } from '@/services/supabaseData';

import { leadFrom, untilFormsClose } from './chartScreens';
import { callOf, knownFieldChart, replaceTransferCode } from './patientOfCall';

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
  /** When its patient was discharged. */
  doneAt?: string | null;
}

/** The patient's chart that was begun already, if there is one. */
export interface Begun {
  chart: BegunChart | null;
  /** The call's charts, of whichever patients. */
  known: string[];
  /** The one of the same patient that was sent from here without an answer. It can be the same chart. */
  sent?: SentChart & { id: string };
}

/** Of a chart that was sent from here, until it is sure that nobody has begun an older one of the same patient. */
interface SentChart {
  call: OfCall;
  /** Those that the call had before. */
  known: string[];
  patient: NewPatient;
  /** Whoever sent it knows that it has arrived. */
  isAnswered?: boolean;
  /** The patient's older one, which has by now what was entered here: this one only has to go. */
  joined?: string;
  /** Its deletion was asked for, or whoever has begun it was told why it wasn't. */
  isLeft?: boolean;
}

const sentChart = (chartId: string) => ownName('charts', 'sent from here', chartId);

/**
 * Null when there is one, and nobody says whether it is of the same patient. What was sent from here without an answer is
 * asked about first, then all others at once: a call may have many patients. A colleague may also have discharged theirs while
 * somebody was still entering them. Only those `inCare` are asked about for somebody who is being brought to a tent.
 */
export async function findBegun(
  call: OfCall,
  ids: FieldChartIds,
  { inCare = false } = {},
): Promise<Begun | null> {
  const all = await findCharts(call);
  const known = all.map(({ id }) => id);
  const sent = new Map<string, SentChart>();
  for (const id of known) {
    const kept = await readKept<SentChart>(sentChart(id));
    if (kept && !kept.isAnswered && !kept.joined) sent.set(id, kept);
  }
  if (known.includes(ids.chart)) return { chart: null, known: sent.get(ids.chart)?.known ?? known };

  const own = all.filter(({ id }) => sent.has(id)).map((chart) => [chart]);
  const others = all.filter(({ id, doneAt }) => !sent.has(id) && !(inCare && doneAt));
  for (const [first, ...more] of [...own, others]) {
    if (!first) continue;
    const before = sent.get(first.id);
    const answer = await askWhose([first, ...more], { isOwn: before !== undefined });
    if (!answer) return null;
    if (answer === 'another') {
      if (before) keep(sentChart(first.id), { ...before, isAnswered: true });
      continue;
    }
    // When theirs has gone meanwhile, the patient may be in an earlier one.
    const chart = (await sendAgainIfLost(() => findCharts(call))).find(({ id }) => id === answer.id);
    if (!chart) return findBegun(call, ids, { inCare });
    if (!before) return { chart, known };
    const oldest = await findOldest(chart, before);
    return oldest && { chart: oldest, known, sent: { ...before, id: chart.id, joined: oldest.id } };
  }
  return { chart: null, known };
}

/**
 * With a bad signal several people may begin a patient's chart before any is known to the others. The oldest stays: everybody
 * who has begun one is asked about those before theirs. Null when they don't say. `same` is the one that they have named.
 */
async function findOldest(own: BegunChart, sent: SentChart, same = sent.joined): Promise<BegunChart | null> {
  const charts = await sendAgainIfLost(() => findCharts(sent.call));
  const at = charts.findIndex(({ id }) => id === own.id);
  // Somebody has decided that it stays.
  if (sent.isLeft && at >= 0) return own;
  const oldest = charts.find(({ id }) => id === same && id !== own.id);
  if (oldest && charts[at]?.isInTent) {
    showAlert(
      'Still two charts',
      `A tent has the patient with your chart. Bring what the chart of ${oldest.patientRecord} holds into yours, unless it is there already, then have that one deleted.`,
    );
    return own;
  }
  if (oldest || sent.joined) return oldest ?? own;
  const older = charts.slice(at + 1 || charts.length);
  for (const chart of older.filter(({ id }) => !sent.known.includes(id)).reverse()) {
    // By now its writer may be with the next patient.
    const answer = await askWhose([chart], { yours: charts[at] });
    if (!answer) return null;
    // While the question stood there, that chart may have gone, and a tent may have received the patient with theirs.
    if (answer !== 'another') return findOldest(own, sent, chart.id);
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
    ...ofUnit.filter(({ id }) => !patients.some((patient) => patient.id === id)),
  ];
}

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
      const chart = await goInto(theirs, patient);
      takeOver(call, chart, !theirs.doneAt);
      if (sent) keep(sentChart(sent.id), sent);
      const settle = async () => {
        if (sent) await joinOldest(sent, sent);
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
 * answered since, and led to the other one while theirs is to be deleted.
 */
export async function joinOldest(own: BegunChart, begun?: SentChart): Promise<BegunChart> {
  const asker = whoAsks();
  const sent = begun ?? (await readKept<SentChart>(sentChart(own.id)));
  if (!sent || asked.has(own.id)) return own;
  asked.add(own.id);
  let oldest: BegunChart | null = null;
  let final = own;
  try {
    oldest = await findOldest(own, sent);
    if (!oldest) return own;
    if (oldest.id !== own.id) {
      final = sent.joined ? oldest : await join(own, oldest, sent);
      keep(sentChart(own.id), { ...sent, joined: oldest.id });
      await untilFormsClose(own.id);
      if (whoAsks() !== asker) return own;
      await leave(own, oldest, sent);
    }
  } catch (error) {
    if (!oldest || isUnanswered(error)) {
      // Whoever has just lost the network goes on once it is back.
      const stop = whenConnected(() => {
        stop();
        if (whoAsks() === asker) void joinOldest(own);
      });
      return final;
    }
    showAlert(
      'Still two charts',
      `${explainError(error, 'Please try again.')}\n\nBring what yours holds into the chart of ${oldest.patientRecord}, unless it is there already, then have yours deleted.`,
    );
    // They may try again.
    if (final === own) return own;
  } finally {
    asked.delete(own.id);
  }
  keep(sentChart(own.id), final === own ? null : { ...sent, joined: final.id, isLeft: true });
  return final;
}

/** What is known of the patient by now goes into the chart that stays. */
async function join(own: BegunChart, oldest: BegunChart, { call, patient }: SentChart) {
  const now = await sendAgainIfLost(() => asCorrected(call, own.id, patient));
  const chart = await sendAgainIfLost(() => goInto(oldest, now));
  // By now the unit may be with its next patient.
  const isInCare = !oldest.doneAt && knownFieldChart(call)?.id === own.id;
  takeOver(call, chart, isInCare);
  if (isInCare) replaceTransferCode(call, own.id, chart);
  return chart;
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

async function goInto({ id }: BegunChart, patient: NewPatient): Promise<FieldChartRecord> {
  await addToCareTeam(id, patient.userId);
  const { chart, otherwise } = await joinFieldChart(id, patient);
  if (otherwise.length > 0)
    await addToNote(id, 'treatment_notes', `${patient.writer} noted: ${otherwise.join('. ')}.`, '\n');
  return chart;
}

/** Known also without a network from now on, unless the call's next patient is somebody else. */
function takeOver(call: OfCall, chart: FieldChartRecord, isInCare = true): void {
  if (isInCare) {
    const { name } = fieldChart(callOf(call));
    queries.setQueryData(name, chart);
    keep(name, chart);
  }
  changed('charts');
}

/** Of a patient's two charts this one can go, unless somebody has gone on with it. */
async function leave(own: BegunChart, { id }: BegunChart, { call, patient }: SentChart): Promise<void> {
  const { eventId, id: incidentId } = call.incident;
  if ((await isWaitingFor(own.id)) || (await drafts.read(fieldDraftOf(incidentId, own.id))) !== null) {
    throw new Error('You have documented more in yours meanwhile.');
  }
  leadFrom(own.id, id);
  const note = noteKey(id, 'treatment_notes');
  if (!(await sendNote(note))) {
    throw new Error(
      refusalOf(note) ? 'What you have entered isn’t in the other chart yet.' : UNREACHABLE_SENTENCE,
    );
  }
  await requestChartDeletion({ id: own.id, referenceEvent: eventId }, patient.writer, {
    only_as_begun: true,
  });
}

export function useOpenFieldChart() {
  const { navigate } = useNavigation();
  const { user } = useAuth();
  return (call: FieldCall, chartId: string, known: FieldChartRecord | null) => {
    // Without a network there is nothing else to begin with, also when its writer comes back to it.
    if (known) {
      queries.setQueryData(fieldChartById(chartId).name, known);
      void keepOpened(known);
    }
    navigate('FieldChart', { chartId, ...call, userId: user?.userId ?? '' });
    void joinOldest({ id: chartId });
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
  const [{ patientRecord, isOthers, doneAt }, ...more] = charts;
  // Which unit discharged them isn't known.
  const unit = doneAt ? 'A' : isOthers ? 'Another' : 'Your';
  const who = isOwn ? 'You have begun' : `${unit} unit has`;
  const same = yours ? ` as yours, ${yours.patientRecord}` : '';
  const question =
    more.length > 0
      ? 'This call has several patients with a chart. Is yours one of them?'
      : `${who} a chart for this call: ${patientRecord}. Is this the same patient${same}?`;
  return new Promise((resolve) =>
    showAlert(title, yours?.isInTent ? question : `${question} ${joined}`, [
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
