import { StackActions, useNavigation } from '@react-navigation/native';

import { addToCareTeam } from '@/api/charts/careTeam';
import { requestChartDeletion } from '@/api/charts/chart';
import type { OfCall } from '@/api/charts/uncharted';
import {
  createFieldChart,
  fetchFieldCharts,
  fetchFieldChart,
  fieldChart,
  fieldChartById,
  joinedChart,
  joinFieldChart,
  patientsOfCall,
  type FieldCall,
  type FieldChartIds,
  type FieldChartInput,
  type FieldChartRecord,
} from '@/api/crew/fieldChart';
import { createStore, useStore } from '@/lib/state/store';
import { addToNote } from '@/contexts/charts/notes';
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
import { endsWithSession } from '@/services/waitingQuestions';

/** What lies over the whole screen. It stays when dispatch ends the call: the patient is still there. */
export type FieldPatientView =
  ({ kind: 'create' } & OfCall) | ({ kind: 'transfer'; chart: FieldChartRecord } & OfCall);

const shown = createStore<{ view: FieldPatientView | null }>({ view: null });

export const useFieldPatientView = () => useStore(shown).view;
export const isFieldPatientShown = () => shown.current().view !== null;
export const closeFieldPatient = () => shown.change({ view: null });
endsWithSession(closeFieldPatient);

export function startFieldChart(call: OfCall): void {
  shown.change({ view: { kind: 'create', ...call } });
}

export function showTransferCode(call: OfCall, chart: FieldChartRecord): void {
  shown.change({ view: { kind: 'transfer', chart, ...call } });
}

export const callOf = ({ incident, unitIdSearchable }: OfCall): FieldCall => ({
  eventId: incident.eventId,
  incidentId: incident.id,
  unitIdSearchable,
});

/** What is being written in a call's short chart. */
export const fieldDraftOf = (incidentId: string, chartId = 'new') => `field-chart:${incidentId}:${chartId}`;

type NewPatient = Omit<FieldChartInput, keyof FieldCall>;

interface BegunChart {
  id: string;
  patientRecord: string | null;
  /** Of another unit on the call. */
  isOthers?: boolean;
}

/** The patient's chart that was begun already, if there is one. */
export interface Begun {
  chart: BegunChart | null;
  /** The call's charts, of whichever patients. */
  known: string[];
  /** A younger one of the same patient, which was sent from here. */
  left?: BegunChart;
}

/** Of a chart that this phone has sent without an answer: those that the call had before. */
const knownBefore = (chartId: string) => ['charts', 'known before', chartId] as const;

/**
 * Null when there is one, and nobody says whether it is of the same patient. What was sent from here without an answer is
 * asked about first, then the unit's newest chart.
 */
export async function findBegun(call: OfCall, ids: FieldChartIds): Promise<Begun | null> {
  const charts = await findCharts(call);
  const known = charts.map(({ id }) => id);
  const sent = new Map<string, string[]>();
  for (const id of known) {
    const before = await readKept<string[]>(knownBefore(id));
    if (before) sent.set(id, before);
  }
  if (known.includes(ids.chart)) return { chart: null, known: sent.get(ids.chart) ?? known };

  const ofUnit = charts.filter(({ isOthers }) => !isOthers);
  const own = charts.filter(({ id }) => sent.has(id));
  for (const chart of new Set([...own, ...(ofUnit.length > 0 ? ofUnit.slice(0, 1) : charts)])) {
    const answer = await askWhose(chart, sent.has(chart.id));
    if (!answer) return null;
    if (answer === 'another') {
      keep(knownBefore(chart.id), null);
      continue;
    }
    // When theirs has gone meanwhile, the patient may be in an earlier one.
    if (!(await isStillOpen(call, chart))) return findBegun(call, ids);
    const before = sent.get(chart.id);
    const oldest = before ? await findOldest(call, chart, before) : chart;
    return oldest && { chart: oldest, known, left: oldest === chart ? undefined : chart };
  }
  return { chart: null, known };
}

/**
 * With a bad signal several people may begin a patient's chart before any is known to the others. The oldest stays: everybody
 * who has begun one is asked about those before theirs. Null when they don't say.
 */
async function findOldest(call: OfCall, own: BegunChart, known: string[]): Promise<BegunChart | null> {
  const charts = await sendAgainIfLost(() => findCharts(call));
  const older = charts.slice(charts.findIndex(({ id }) => id === own.id) + 1 || charts.length);
  for (const chart of older.filter(({ id }) => !known.includes(id)).reverse()) {
    const answer = await askWhose(chart);
    if (!answer) return null;
    // Without a network, whoever goes into it is told.
    if (answer === 'same' && (await isStillOpen(call, chart).catch(() => true))) return chart;
  }
  return own;
}

/** Of the call, the newest first. */
async function findCharts(call: OfCall): Promise<BegunChart[]> {
  const [ofUnit, patients] = await Promise.all([
    fetchFieldCharts(callOf(call)),
    patientsOfCall(callOf(call)).load(),
  ]);
  const isOfUnit = (id: string) => ofUnit.some((own) => own.id === id);
  return [
    ...patients.map(({ id, name }) => ({ id, patientRecord: name, isOthers: !isOfUnit(id) })),
    // Another call goes on with these patients.
    ...ofUnit.filter(({ id }) => !patients.some((patient) => patient.id === id)),
  ];
}

/** While the question stood there, a colleague may have put the chart up for deletion, or closed it. */
const isStillOpen = async (call: OfCall, chart: BegunChart) =>
  (await sendAgainIfLost(() => findCharts(call))).some(({ id }) => id === chart.id);

interface Created {
  chart: FieldChartRecord;
  /** The chart in which the patient stays, once it is sure that a colleague hasn't begun theirs at the same moment. */
  final: Promise<FieldChartRecord>;
}

/**
 * Begins the patient's chart. What is known of them here goes into one that was begun already, under the user's name where
 * that tells something else.
 */
export function useCreatePatient() {
  const { user, userProfile } = useAuth();
  return async (
    call: OfCall,
    entered: Omit<NewPatient, 'userId'>,
    ids: FieldChartIds,
    begun: Begun,
  ): Promise<Created> => {
    const patient = { userId: user!.userId, ...entered };
    const writer = userProfile?.fullName || user!.firstName;
    const goInto = async ({ id }: BegunChart) => {
      await addToCareTeam(id, patient.userId);
      await leadFrom(call, ids.chart, id);
      const chart = await join(id, patient, writer);
      takeOver(call, chart);
      // A tent that scans the other one's code would go on in a chart that is to be deleted.
      const { view } = shown.current();
      if (view?.kind === 'transfer' && view.chart.id === ids.chart) showTransferCode(call, chart);
      return chart;
    };
    const { chart: theirs, left } = begun;
    if (theirs) {
      const chart = await goInto(theirs);
      keep(knownBefore((left ?? theirs).id), null);
      const settled = left ? leave(call, left, theirs, writer) : Promise.resolve();
      return { chart, final: settled.then(() => chart) };
    }

    keep(knownBefore(ids.chart), begun.known);
    const own = await create(call, patient, ids);
    keep(knownBefore(ids.chart), null);
    takeOver(call, own);
    const asker = whoAsks();
    const joinOldest = async (): Promise<FieldChartRecord> => {
      const oldest = await findOldest(call, own, begun.known).catch(() => {
        // Whoever has just lost the network is asked once it is back.
        const stop = whenConnected(() => {
          stop();
          if (whoAsks() === asker) void joinOldest();
        });
        return null;
      });
      if (!oldest || oldest === own) return own;
      let final = own;
      await leave(call, own, oldest, writer, async () => {
        final = await sendAgainIfLost(() => goInto(oldest));
      });
      return final;
    };
    return { chart: own, final: joinOldest() };
  };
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
      const chart = { id, referenceEvent: call.incident.eventId };
      await requestChartDeletion(chart, writer, { only_as_begun: true });
    },
    {
      failureTitle: 'Still two charts',
      failureAdvice: `Bring what yours holds into the chart of ${other.patientRecord}, then have yours deleted.`,
    },
  );
}

function create(call: OfCall, patient: NewPatient, ids: FieldChartIds): Promise<FieldChartRecord> {
  const chiefComplaint = patient.chiefComplaint || call.incident.callType || undefined;
  return createFieldChart({ ...callOf(call), ...patient, chiefComplaint }, ids);
}

async function join(chartId: string, patient: NewPatient, writer: string): Promise<FieldChartRecord> {
  const { chart, otherwise } = await joinFieldChart(chartId, patient);
  if (otherwise.length > 0)
    await addToNote(chartId, 'treatment_notes', `${writer} noted: ${otherwise.join('. ')}.`, '\n');
  return chart;
}

export function useOpenFieldChart() {
  const { navigate } = useNavigation();
  const { user } = useAuth();
  return (call: OfCall, chart: FieldChartRecord) => {
    // Without a network there is nothing else to begin with.
    queries.setQueryData(fieldChartById(chart.id).name, chart);
    navigate('FieldChart', { chartId: chart.id, ...callOf(call), userId: user?.userId ?? '' });
  };
}

/** Whoever is brought after that must not get this one's code. */
const unlessInTent = (chart: FieldChartRecord | null | undefined) =>
  chart?.isInTent ? null : (chart ?? null);

/** As it was last read: its code needs no network. */
export const knownFieldChart = (call: OfCall) =>
  unlessInTent(queries.getQueryData<FieldChartRecord | null>(fieldChart(callOf(call)).name));

/** The unit's chart, or another unit's whose patient the user cares for too. That one is also known without a network. */
export async function findFieldChart(call: OfCall, userId: string): Promise<FieldChartRecord | null> {
  const joined = joinedChart(callOf(call), userId);
  try {
    return unlessInTent(await fetchFieldChart(callOf(call))) ?? (await joined.load());
  } catch (error) {
    const kept = queries.getQueryData<FieldChartRecord | null>(joined.name);
    if (kept) return kept;
    throw error;
  }
}

/**
 * Whoever closes the question has told nothing: two patients must not become one by that. The one about their own chart looks
 * different, as the next may follow it at once.
 */
function askWhose(
  { patientRecord, isOthers }: BegunChart,
  isOwn = false,
): Promise<'same' | 'another' | null> {
  const title = isOwn ? 'Your first try has arrived' : 'Chart already started';
  const who = isOwn ? 'You have begun' : `${isOthers ? 'Another' : 'Your'} unit has`;
  const joined = isOwn
    ? 'What you have entered is then added to it.'
    : 'You then join their care team, which is logged, and what you have entered is added to it.';
  const question = `${who} a chart for this call: ${patientRecord}. Is this the same patient? ${joined}`;
  return new Promise((resolve) =>
    showAlert(title, question, [
      { text: 'Cancel', style: 'cancel', onPress: () => resolve(null) },
      { text: 'Another patient', onPress: () => resolve('another') },
      { text: 'Same patient', onPress: () => resolve('same') },
    ]),
  );
}
