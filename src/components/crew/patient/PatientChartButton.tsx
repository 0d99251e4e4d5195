import { useNavigation } from '@react-navigation/native';

import { fieldChart } from '@/api/crew/fieldChart';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { Button } from '@/components/basics/Button';

import { callOf, startFieldChart } from './patientOfCall';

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
  const { user } = useAuth();
  const { unitStatus, unitIdSearchable } = useActiveAssignment();
  const isWithPatient = PATIENT_CARE_STATUSES.includes(unitStatus ?? '') && unitIdSearchable !== null;
  const call = { incident, unitIdSearchable: unitIdSearchable ?? '' };
  const { data: chart, failed } = useLoaded(isWithPatient ? fieldChart(callOf(call)) : null);
  if (!isWithPatient) return null;

  if (!chart) {
    return (
      <Button
        icon="person-add"
        label="Start Chart"
        // Without a network one can still write. Before a chart is made, the server is asked for another.
        disabled={chart === undefined && !failed}
        onPress={() => leaveFor(() => startFieldChart(call))}
      />
    );
  }
  const openChart = () =>
    navigate('FieldChart', {
      chartId: chart.id,
      ...callOf(call),
      userId: user?.userId ?? '',
      chiefComplaint: incident.callType ?? undefined,
    });
  return <Button icon="create" label="Edit Chart" onPress={() => leaveFor(openChart)} />;
}
