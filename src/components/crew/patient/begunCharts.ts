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
  /** Not among this unit's open charts: another unit began it, or its patient was discharged. */
  isOthers?: boolean;
  /** When its patient was discharged. */
  doneAt?: string | null;
}

/** The patient's chart that was begun already, if there is one. */
export interface Begun {
  chart: BegunChart | null;
  /** The ids of the charts that the call had when the user was asked. */
  known: string[];
}

/**
 * Asks whether one of the call's charts is that of the user's patient. Null if the user doesn't answer. One question offers
 * all charts, as a call may have many patients. That includes patients whom a colleague has discharged in the meantime. With
 * `inCare` they are left out: a patient who is being brought to a tent can't be one of them.
 */
export async function findBegun(
  call: OfCall,
  ids: FieldChartIds,
  { inCare = false } = {},
): Promise<Begun | null> {
  const charts = await findCharts(call);
  // An earlier try has created this patient's chart, and only its answer got lost.
  if (charts.some(({ id }) => id === ids.chart)) return { chart: null, known: [] };
  const [first, ...more] = charts.filter(({ doneAt }) => !(inCare && doneAt));
  const answer = first ? await askWhose([first, ...more]) : 'another';
  return answer && { chart: answer === 'another' ? null : answer, known: charts.map(({ id }) => id) };
}

/** The charts of a call, the newest first. Those of this unit that now belong to another call come last. */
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
    // Charts of this unit whose patients another call has taken over.
    ...ofUnit.filter(({ id }) => !patients.some((patient) => patient.id === id)),
  ];
}

/**
 * Creates the chart of a call's patient. If somebody has begun one already, the entries go into that chart. Those that it
 * can't take are added as a note, with the user's name.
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
      // From now on, the phone also knows the chart without a network.
      const { name } = fieldChart(callOf(call));
      queries.setQueryData(name, chart);
      keep(name, chart);
    }
    changed('charts');

    /**
     * With a bad signal two may begin a patient's chart at the same moment. Whoever has the newer one is told, if the phone
     * can look just then. What becomes of the two is up to people.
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
    // Without a network, the chart's screen can show only this record, also when the user comes back to it later.
    if (known) {
      queries.setQueryData(fieldChartById(chartId).name, known);
      keepOpened(call.incidentId, known);
    }
    navigate('FieldChart', { chartId, ...call, userId: user?.userId ?? '' });
  };
}

/**
 * Asks which chart is that of the user's patient. Closing the question gives null, and not "another" or a chart: two
 * patients must never end up in one chart that way.
 */
function askWhose(charts: [BegunChart, ...BegunChart[]]): Promise<BegunChart | 'another' | null> {
  const [{ patientRecord, isOthers, doneAt }, ...more] = charts;
  // `isOthers` is also true of this unit's full charts, and says nothing about a discharged patient's chart.
  const unit = doneAt || isOthers ? 'A' : 'Your';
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
      // The last button, so that people on a small phone read all names before they choose it.
      { text: 'Another patient', onPress: () => resolve('another') },
    ]),
  );
}
