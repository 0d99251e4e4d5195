import { useNavigation } from '@react-navigation/native';

import { fieldChart, finishedFieldCharts, type FieldChartRecord } from '@/api/crew/fieldChart';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { drafts } from '@/services/drafts';

import { callOf, patientDraftOf, startFieldChart, useOpenFieldChart } from './patientOfCall';

/** While a unit is at one of these, it is with a patient. */
const PATIENT_CARE_STATUSES = ['Patient Contact', 'Transporting', 'Arrival'];

interface PatientChartButtonProps {
  incident: ActiveIncident;
  /** Closes the sheet first. */
  leaveFor: (open: () => void) => void;
}

/** Begins the patient's short chart, or opens it. */
export function PatientChartButton({ incident, leaveFor }: PatientChartButtonProps) {
  const { navigate } = useNavigation();
  const openFieldChart = useOpenFieldChart();
  const { unitStatus, unitIdSearchable } = useActiveAssignment();
  const isWithPatient = PATIENT_CARE_STATUSES.includes(unitStatus ?? '') && unitIdSearchable !== null;
  const call = { incident, unitIdSearchable: unitIdSearchable ?? '' };
  const { data: chart, failed } = useLoaded(isWithPatient ? fieldChart(callOf(call)) : null);
  const { data: finished = [] } = useLoaded(
    isWithPatient && !chart ? finishedFieldCharts(callOf(call)) : null,
  );
  if (!isWithPatient) return null;

  if (!chart) {
    return (
      <Column gap="sm">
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
          // A second chart of the same patient is soon begun.
          kind={finished.length > 0 ? 'plain' : undefined}
          icon="person-add"
          label="Start Chart"
          // Without a network one can still write. Before a chart is made, the server is asked for another.
          disabled={chart === undefined && !failed}
          onPress={() => leaveFor(() => startFieldChart(call))}
        />
      </Column>
    );
  }

  /** What somebody has written down and couldn't send belongs there too. */
  async function openChart(known: FieldChartRecord) {
    const draft = await drafts.read(patientDraftOf(incident.id));
    leaveFor(() => (draft ? startFieldChart(call) : openFieldChart(call, known)));
  }
  return <Button icon="create" label="Edit Chart" onPress={() => void openChart(chart)} />;
}
