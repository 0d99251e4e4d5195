import { useNavigation } from '@react-navigation/native';

import { addToCareTeam } from '@/api/charts/careTeam';
import { NAMELESS } from '@/api/charts/rules/demographics';
import { keepOpened, type OfCall } from '@/api/charts/uncharted';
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
import { useOpenChart } from '@/components/charts/useOpenChart';
import { addToNote } from '@/contexts/charts/notes';
import { useAuth } from '@/contexts/session/AuthProvider';
import { showAlert } from '@/services/alert';
import { muteForOthers } from '@/services/alertQueue';
import { askFirst } from '@/services/ask';
import { changed, keep, queries } from '@/services/data/reads';

import { callOf, closeFieldPatient } from './patientOfCall';

interface BegunChart {
  id: string;
  patientRecord: string | null;
  /** Of another unit on the call. */
  isOthers?: boolean;
  /** When its patient was discharged. */
  doneAt?: string | null;
}

/** The patient's chart that was begun already, if there is one. */
export interface Begun {
  chart: BegunChart | null;
  /** The call's charts that somebody was asked about. */
  known: string[];
}

/**
 * Null when there is one, and nobody says whether it is of the same patient. All are asked about at once: a call may have many
 * patients. A colleague may also have discharged theirs while somebody was still entering them. Only those `inCare` are asked
 * about for somebody who is being brought to a tent.
 */
export async function findBegun(
  call: OfCall,
  ids: FieldChartIds,
  { inCare = false } = {},
): Promise<Begun | null> {
  const charts = await findCharts(call);
  // An earlier try has arrived.
  if (charts.some(({ id }) => id === ids.chart)) return { chart: null, known: [] };
  const [first, ...more] = charts.filter(({ doneAt }) => !(inCare && doneAt));
  const answer = first ? await askWhose([first, ...more]) : 'another';
  return answer && { chart: answer === 'another' ? null : answer, known: charts.map(({ id }) => id) };
}

/** Of the call, the newest first. */
async function findCharts(call: OfCall): Promise<BegunChart[]> {
  const [ofUnit, patients] = await Promise.all([
    fetchFieldCharts(callOf(call)),
    fetchPatientsOfCall(callOf(call)),
  ]);
  const isOfUnit = (id: string) => ofUnit.some((own) => own.id === id);
  return [
    ...patients.map(({ id, about, doneAt }) => ({
      id,
      patientRecord: about,
      isOthers: !isOfUnit(id),
      doneAt,
    })),
    // Another call goes on with these patients.
    ...ofUnit.filter(({ id }) => !patients.some((patient) => patient.id === id)),
  ];
}

/**
 * Begins the patient's chart. What is known of them here goes into one that was begun already, under the user's name where
 * that tells something else.
 */
export function useCreatePatient() {
  const { user, userProfile } = useAuth();
  const openChart = useOpenChart();
  return async (
    call: OfCall,
    entered: Omit<FieldChartInput, 'userId' | keyof FieldCall>,
    ids: FieldChartIds,
    { chart: theirs, known }: Begun,
  ) => {
    const patient = { userId: user!.userId, ...entered };
    const chiefComplaint = patient.chiefComplaint || call.incident.callType || undefined;
    const chart = theirs
      ? await join(theirs.id, patient, userProfile?.fullName || user!.firstName)
      : await createFieldChart({ ...callOf(call), ...patient, chiefComplaint }, ids);
    if (!theirs?.doneAt) {
      // Known also without a network from now on.
      const { name } = fieldChart(callOf(call));
      queries.setQueryData(name, chart);
      keep(name, chart);
    }
    changed('charts');

    /**
     * With a bad signal two may begin a patient's chart at the same moment. Whoever has the newer one is told, if the phone can
     * look just then. What becomes of the two is up to people.
     */
    async function tellOfOlder() {
      const muteIfOver = muteForOthers();
      const patients = await fetchPatientsOfCall(callOf(call)).catch(() => []);
      const at = patients.findIndex(({ id }) => id === chart.id);
      const older = patients.slice(at + 1).find(({ id, doneAt }) => !doneAt && !known.includes(id));
      if (at < 0 || !older) return;
      muteIfOver();
      askFirst(
        'Two charts for this call',
        `A colleague started a chart for this call before you: ${older.about}. If it is the same patient, copy your entries into theirs, then have yours deleted.`,
        {
          no: 'OK',
          yes: 'Open their chart',
          then() {
            closeFieldPatient();
            void openChart({ chartId: older.id, patientName: older.name });
          },
        },
      );
    }
    return { chart, tellOfOlder };
  };
}

async function join(
  chartId: string,
  patient: Omit<FieldChartInput, keyof FieldCall>,
  writer: string,
): Promise<FieldChartRecord> {
  await addToCareTeam(chartId, patient.userId);
  const { chart, otherwise } = await joinFieldChart(chartId, patient);
  if (otherwise.length > 0)
    await addToNote(chartId, 'treatment_notes', `${writer} noted: ${otherwise.join('. ')}.`, '\n');
  return chart;
}

export function useOpenFieldChart() {
  const { navigate } = useNavigation();
  const { user } = useAuth();
  return (call: FieldCall, chartId: string, known: FieldChartRecord | null) => {
    // Without a network there is nothing else to begin with, also when its writer comes back to it.
    if (known) {
      queries.setQueryData(fieldChartById(chartId).name, known);
      keepOpened(call.incidentId, known);
    }
    navigate('FieldChart', { chartId, ...call, userId: user?.userId ?? '' });
  };
}

/** Whoever closes the question has told nothing: two patients must not become one by that. */
function askWhose(charts: [BegunChart, ...BegunChart[]]): Promise<BegunChart | 'another' | null> {
  const [{ patientRecord, isOthers, doneAt }, ...more] = charts;
  // Which unit discharged them isn't known.
  const unit = doneAt ? 'A' : isOthers ? 'Another' : 'Your';
  const question =
    more.length > 0
      ? 'This call has several patients with a chart. Is yours one of them?'
      : `${unit} unit has a chart for this call: ${patientRecord}. Is this the same patient?`;
  const joined = 'If so, you join the care team (this is logged) and your entries go into that chart.';
  return new Promise((resolve) =>
    showAlert('Chart already started', `${question} ${joined}`, [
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
