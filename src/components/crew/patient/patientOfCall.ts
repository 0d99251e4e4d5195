import { useNavigation } from '@react-navigation/native';

import { addToCareTeam } from '@/api/charts/careTeam';
import { fetchChartRow, requestChartDeletion } from '@/api/charts/chart';
import { holdsMore } from '@/api/charts/holdsMore';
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
import { sendAgainIfLost } from '@/services/data/lostAnswer';
import { changed, keep, queries } from '@/services/data/reads';
import { drafts } from '@/services/drafts';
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

/** The patient's chart that a colleague has begun meanwhile, if there is one. */
export interface Begun {
  chart: BegunChart | null;
  /** The call's charts, of whichever patients. */
  known: string[];
}

/** Null when there is one, and nobody says whether it is of the same patient. */
export async function findBegun(call: OfCall, ids: FieldChartIds): Promise<Begun | null> {
  const charts = await findCharts(call);
  const known = charts.map(({ id }) => id);
  for (const chart of charts[0]?.isOthers ? charts : charts.slice(0, 1)) {
    if (chart.id === ids.chart) break;
    const answer = await askWhose(chart);
    if (!answer) return null;
    // When theirs has gone meanwhile, the patient may be in an earlier one.
    if (answer === 'same') return (await isStillOpen(call, chart)) ? { chart, known } : findBegun(call, ids);
  }
  return { chart: null, known };
}

/** Of the call, those begun before this one: first the unit's, then those of others, each with the newest first. */
async function findCharts(call: OfCall, before?: string): Promise<BegunChart[]> {
  const [ofUnit, patients] = await Promise.all([
    fetchFieldCharts(callOf(call)),
    patientsOfCall(callOf(call)).load(),
  ]);
  const earlierOf = <Chart extends { id: string }>(charts: Chart[]) =>
    charts.slice(charts.findIndex(({ id }) => id === before) + 1);
  const others = earlierOf(patients).filter(({ id }) => !ofUnit.some((own) => own.id === id));
  return [
    ...earlierOf(ofUnit),
    ...others.map(({ id, name }) => ({ id, patientRecord: name, isOthers: true })),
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
    const joinIn = async ({ id }: BegunChart) => {
      await addToCareTeam(id, patient.userId);
      return join(id, patient, writer);
    };
    if (begun.chart) {
      const joined = await joinIn(begun.chart);
      takeOver(call, joined);
      return { chart: joined, final: Promise.resolve(joined) };
    }
    const chart = await create(call, patient, ids);
    takeOver(call, chart);
    return { chart, final: joinTwin(call, chart, begun.known, joinIn, writer) };
  };
}

/** Known also without a network from now on. */
function takeOver(call: OfCall, chart: FieldChartRecord): void {
  const { name } = fieldChart(callOf(call));
  queries.setQueryData(name, chart);
  keep(name, chart);
  changed('charts');
}

/**
 * With a bad signal two people may begin a chart before either is known to the other. Whoever came second is asked, and
 * what they have entered goes into the first one.
 */
async function joinTwin(
  call: OfCall,
  own: FieldChartRecord,
  known: string[],
  joinIn: (twin: BegunChart) => Promise<FieldChartRecord>,
  writer: string,
): Promise<FieldChartRecord> {
  const look = () => Promise.all([findCharts(call, own.id), fetchChartRow(own.id)]);
  const [earlier = [], asBegun] = await sendAgainIfLost(look).catch(() => []);
  let final = own;
  for (const twin of earlier.filter(({ id }) => !known.includes(id))) {
    if ((await askWhose(twin)) !== 'same') break;
    let isGone = false;
    await attempt(
      async () => {
        isGone = !(await isStillOpen(call, twin));
        if (isGone) return;
        takeOver(call, (final = await sendAgainIfLost(() => joinIn(twin))));
        const isWaiting =
          (await isWaitingFor(own.id)) || (await drafts.read(fieldDraftOf(call.incident.id, own.id)));
        // In this order: what has waited until now is in the chart by then.
        if (!asBegun || isWaiting || (await sendAgainIfLost(() => holdsMore(asBegun)))) {
          throw new Error('You have documented more in yours meanwhile.');
        }
        await requestChartDeletion(own, writer);
      },
      {
        failureTitle: 'Still two charts',
        failureAdvice: `Add what you know to the chart of ${twin.patientRecord}, and have yours deleted.`,
      },
    );
    // When theirs has gone meanwhile, the patient may be in an earlier one.
    if (!isGone) break;
  }
  return final;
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

/** Whoever closes the question has told nothing: two patients must not become one by that. */
function askWhose({ patientRecord, isOthers }: BegunChart): Promise<'same' | 'another' | null> {
  const begun = `${isOthers ? 'Another' : 'Your'} unit has a chart for this call: ${patientRecord}.`;
  const joined = 'You then join their care team, which is logged, and what you have entered is added to it.';
  return new Promise((resolve) =>
    showAlert('Chart already started', `${begun} Is this the same patient? ${joined}`, [
      { text: 'Cancel', style: 'cancel', onPress: () => resolve(null) },
      { text: 'Another patient', onPress: () => resolve('another') },
      { text: 'Same patient', onPress: () => resolve('same') },
    ]),
  );
}
