import { useNavigation } from '@react-navigation/native';

import {
  createFieldChart,
  fetchFieldChart,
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

/**
 * Begins the patient's chart. Where a colleague of the unit has begun it meanwhile, what is known here goes into theirs, under
 * the user's name where theirs tells something else. Null when nothing was sent.
 */
export function useCreatePatient() {
  const { user, userProfile } = useAuth();
  return async (call: OfCall, patient: Omit<NewPatient, 'userId'>, ids: FieldChartIds) =>
    user &&
    createPatientOfCall(
      call,
      { userId: user.userId, ...patient },
      ids,
      userProfile?.fullName || user.firstName,
    );
}

async function createPatientOfCall(
  call: OfCall,
  patient: NewPatient,
  ids: FieldChartIds,
  writer: string,
): Promise<FieldChartRecord | null> {
  const known = await fetchFieldChart(callOf(call));
  const choice = known && known.id !== ids.chart ? await askWhose(known) : 'new';
  if (choice === 'cancel') return null;

  const isJoined = known !== null && choice === 'same';
  const chart = isJoined ? await join(known.id, patient, writer) : await create(call, patient, ids);
  // Also without a network from now on.
  const { name } = fieldChart(callOf(call));
  queries.setQueryData(name, chart);
  keep(name, chart);
  changed('charts');
  return chart;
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
function askWhose({ patientRecord }: FieldChartRecord): Promise<'same' | 'new' | 'cancel'> {
  return new Promise((resolve) =>
    showAlert(
      'Chart already started',
      `Your unit has a chart for this call: ${patientRecord}. Is this the same patient? What you have entered is then added to it.`,
      [
        { text: 'Cancel', style: 'cancel', onPress: () => resolve('cancel') },
        { text: 'Another patient', onPress: () => resolve('new') },
        { text: 'Same patient', onPress: () => resolve('same') },
      ],
    ),
  );
}
