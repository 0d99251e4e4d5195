import { useEffect } from 'react';

import { useOpenChart } from '@/components/charts/useOpenChart';
import { useAuth } from '@/contexts/session/AuthProvider';
import { Layer } from '@/components/overlays/Layer';

import { CreatePatientModal } from './CreatePatientModal';
import { findBegun, useCreatePatient, useOpenFieldChart } from './begunCharts';
import { callOf, closeFieldPatient, useFieldPatientView } from './patientOfCall';
import { useKeptPatients } from './keptPatients';
import { toFieldPatient } from './patientForm';
import { PatientTransferScreen } from './PatientTransferScreen';

/** The patient of the unit's call: the form that begins their chart, and the code that hands them over. */
export function FieldPatient() {
  const { user } = useAuth();
  const view = useFieldPatientView();
  useKeptPatients();
  const createPatient = useCreatePatient();
  const openFieldChart = useOpenFieldChart();
  const openChart = useOpenChart();
  // The next user of this phone must not see the patient.
  useEffect(() => closeFieldPatient, []);
  if (!view || !user) return null;
  const { incident, unitIdSearchable } = view;

  if (view.kind === 'create') {
    return (
      <CreatePatientModal
        key={incident.id}
        call={{ incident, unitIdSearchable }}
        onClose={closeFieldPatient}
        findBegun={(ids) => findBegun(view, ids)}
        onSubmit={async (form, begun, ids, intakeTime) => {
          const patient = { ...toFieldPatient(form), intakeTime };
          const { chart, tellOfOlder } = await createPatient(view, patient, ids, begun);
          closeFieldPatient();
          void tellOfOlder();
          // If the entries went into a chart that was begun before, it opens, since it shows what everybody knows of the
          // patient.
          if (begun.chart?.isOthers) void openChart({ chartId: chart.id, isMine: true });
          else if (begun.chart) openFieldChart(callOf(view), chart.id, chart);
        }}
      />
    );
  }
  return (
    <Layer visible animationType="slide" onRequestClose={closeFieldPatient}>
      <PatientTransferScreen
        incident={incident}
        chart={view.chart}
        unitIdSearchable={unitIdSearchable}
        onClose={closeFieldPatient}
      />
    </Layer>
  );
}
