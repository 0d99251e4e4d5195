import { useNavigation } from '@react-navigation/native';

import { patientDraftOf } from '@/api/charts/uncharted';
import {
  fieldChart,
  finishedFieldCharts,
  joinedChart,
  patientsOfCall,
  type FieldChartRecord,
} from '@/api/crew/fieldChart';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { useOpenChart } from '@/components/charts/useOpenChart';
import { Remark } from '@/components/states/Remark';
import { drafts } from '@/services/unsent/drafts';

import { useOpenFieldChart } from './begunCharts';
import { callOf, startFieldChart } from './patientOfCall';

/** The statuses in which a unit is with a patient. */
const PATIENT_CARE_STATUSES = ['Patient Contact', 'Transporting', 'Arrival'];

interface PatientChartButtonProps {
  incident: ActiveIncident;
  /** Closes the sheet, and then calls `open`. */
  leaveFor: (open: () => void) => void;
}

/** Begins the patient's short chart, or opens it. */
export function PatientChartButton({ incident, leaveFor }: PatientChartButtonProps) {
  const { navigate } = useNavigation();
  const openFieldChart = useOpenFieldChart();
  const openChart = useOpenChart();
  const { user, userProfile } = useAuth();
  const { unitStatus, unitIdSearchable } = useActiveAssignment();
  const isWithPatient = PATIENT_CARE_STATUSES.includes(unitStatus ?? '') && unitIdSearchable !== null;
  const call = { incident, unitIdSearchable: unitIdSearchable ?? '' };
  const { data: chart, failed } = useLoaded(isWithPatient ? fieldChart(callOf(call)) : null);
  const { data: finished = [] } = useLoaded(
    isWithPatient && !chart ? finishedFieldCharts(callOf(call)) : null,
  );
  // Loads the other unit's chart that the user has joined, since its transfer code must show without a network.
  useLoaded(isWithPatient && !chart && user ? joinedChart(callOf(call), user.userId) : null);
  const { data: others = [] } = useLoaded(isWithPatient && !chart ? patientsOfCall(callOf(call)) : null);
  if (!isWithPatient) return null;
  if (userProfile?.charting === false) {
    return (
      <Remark icon="information-circle" color="textSecondary">
        {"You can't document patients. Ask a colleague to chart this one."}
      </Remark>
    );
  }

  const start = () => leaveFor(() => startFieldChart(call));
  if (!chart) {
    return (
      <Column gap="sm">
        {others.map(({ id, name }) => (
          <Button
            key={id}
            icon="create"
            label={`Open Chart: ${name}`}
            onPress={() => leaveFor(() => void openChart({ chartId: id, patientName: name }))}
          />
        ))}
        {finished.map(({ id, patientRecord }) => (
          <Button
            key={id}
            kind="secondary"
            icon="checkmark-done"
            label={`Chart done: ${patientRecord}`}
            onPress={() => leaveFor(() => navigate('ChartDetail', { chartId: id }))}
          />
        ))}
        <Button
          // If the call has charts already, this button stands back, or the same patient soon has two.
          kind={finished.length + others.length > 0 ? 'plain' : undefined}
          icon="person-add"
          label="Start Chart"
          // The form can be filled in without a network. Before it creates a chart, the server is asked whether there is one
          // already.
          disabled={chart === undefined && !failed}
          onPress={start}
        />
      </Column>
    );
  }

  /**
   * Opens the unit's chart. If the phone still keeps entries from before the chart was begun, the form opens instead, since
   * they belong in the chart too. Later entries are about the next patient.
   */
  async function openOwn(known: FieldChartRecord) {
    const draft = await drafts.read(patientDraftOf(incident.id));
    const { triedAt = '' } = JSON.parse(draft ?? '{}') as { triedAt?: string };
    const isOfChart = Date.parse(triedAt) <= Date.parse(known.intakeTime ?? '');
    leaveFor(() => (isOfChart ? startFieldChart(call) : openFieldChart(callOf(call), known.id, known)));
  }
  return (
    <Column gap="sm">
      <Button icon="create" label="Edit Chart" onPress={() => void openOwn(chart)} />
      <Button kind="plain" icon="person-add" label="Start Chart" onPress={start} />
    </Column>
  );
}
