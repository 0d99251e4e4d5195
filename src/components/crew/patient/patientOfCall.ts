import { useNavigation } from '@react-navigation/native';

import { requestChartDeletion } from '@/api/charts/chart';
import {
  createFieldChart,
  fetchFieldCharts,
  fieldChart,
  joinFieldChart,
  newFieldChartIds,
  type FieldCall,
  type FieldChartIds,
  type FieldChartInput,
  type FieldChartRecord,
} from '@/api/crew/fieldChart';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { createStore, useStore } from '@/lib/state/store';
import { addToNote } from '@/contexts/charts/notes';
import { useAuth } from '@/contexts/session/AuthProvider';
import { showAlert } from '@/services/alert';
import { attempt } from '@/services/attempt';
import { sendAgainIfLost } from '@/services/data/lostAnswer';
import { changed, keep, queries } from '@/services/data/reads';
import { endsWithSession } from '@/services/waitingQuestions';

export interface OfCall {
  incident: ActiveIncident;
  unitIdSearchable: string;
}

/** What lies over the whole screen. It stays when dispatch ends the call: the patient is still there. */
export type FieldPatientView =
  | ({ kind: 'create'; ids: FieldChartIds } & OfCall)
  | ({ kind: 'transfer'; chart: FieldChartRecord } & OfCall);

const shown = createStore<{ view: FieldPatientView | null }>({ view: null });

export const useFieldPatientView = () => useStore(shown).view;
export const isFieldPatientShown = () => shown.current().view !== null;
export const closeFieldPatient = () => shown.change({ view: null });
endsWithSession(closeFieldPatient);

export function startFieldChart(call: OfCall): void {
  shown.change({ view: { kind: 'create', ids: newFieldChartIds(), ...call } });
}

export function showTransferCode(call: OfCall, chart: FieldChartRecord): void {
  shown.change({ view: { kind: 'transfer', chart, ...call } });
}

export const callOf = ({ incident, unitIdSearchable }: OfCall): FieldCall => ({
  eventId: incident.eventId,
  incidentId: incident.id,
  unitIdSearchable,
});

export const patientDraftOf = (incidentId: string) => `field-patient:${incidentId}`;

type NewPatient = Omit<FieldChartInput, keyof FieldCall>;

/** The patient's chart that a colleague of the unit has begun meanwhile, if there is one. */
export interface Begun {
  chart: FieldChartRecord | null;
  /** The call's charts, of whichever patients. */
  known: string[];
}

/** Null when there is one, and nobody says whether it is of the same patient. */
export async function findBegun(call: OfCall, ids: FieldChartIds): Promise<Begun | null> {
  const charts = await fetchFieldCharts(callOf(call));
  const known = charts.map(({ id }) => id);
  const [chart] = charts;
  if (!chart || chart.id === ids.chart) return { chart: null, known };
  const answer = await askWhose(chart);
  return answer && { chart: answer === 'same' ? chart : null, known };
}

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
    if (begun.chart) {
      const joined = await join(begun.chart.id, patient, writer);
      takeOver(call, joined);
      return { chart: joined, final: Promise.resolve(joined) };
    }
    const chart = await create(call, patient, ids);
    takeOver(call, chart);
    const final = joinTwin(call, chart, begun.known, async (twin) => {
      const joined = await sendAgainIfLost(() => join(twin.id, patient, writer));
      const own = { id: chart.id, referenceEvent: call.incident.eventId };
      await sendAgainIfLost(() => requestChartDeletion(own, writer));
      return joined;
    });
    return { chart, final };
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
 * With a bad signal two of a crew may begin a chart before either is known to the other. Whoever came second is asked, and
 * what they have entered goes into the first one.
 */
async function joinTwin(
  call: OfCall,
  own: FieldChartRecord,
  known: string[],
  moveTo: (twin: FieldChartRecord) => Promise<FieldChartRecord>,
): Promise<FieldChartRecord> {
  const charts = await sendAgainIfLost(() => fetchFieldCharts(callOf(call))).catch(() => []);
  const earlier = charts.slice(charts.findIndex(({ id }) => id === own.id) + 1);
  const twin = earlier.find(({ id }) => !known.includes(id));
  if (!twin || (await askWhose(twin)) !== 'same') return own;
  let final = own;
  await attempt(async () => takeOver(call, (final = await moveTo(twin))), {
    failureTitle: 'Still two charts',
    failureAdvice: `Add what you know to the chart of ${twin.patientRecord}, and have yours deleted.`,
  });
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
  return (call: OfCall, { id }: FieldChartRecord) =>
    navigate('FieldChart', { chartId: id, ...callOf(call), userId: user?.userId ?? '' });
}

/** As it was last read: its code needs no network. */
export const knownFieldChart = (call: OfCall) =>
  queries.getQueryData<FieldChartRecord | null>(fieldChart(callOf(call)).name) ?? null;

/** Whoever closes the question has told nothing: two patients must not become one by that. */
function askWhose({ patientRecord }: FieldChartRecord): Promise<'same' | 'another' | null> {
  return new Promise((resolve) =>
    showAlert(
      'Chart already started',
      `Your unit has a chart for this call: ${patientRecord}. Is this the same patient? What you have entered is then added to it.`,
      [
        { text: 'Cancel', style: 'cancel', onPress: () => resolve(null) },
        { text: 'Another patient', onPress: () => resolve('another') },
        { text: 'Same patient', onPress: () => resolve('same') },
      ],
    ),
  );
}
