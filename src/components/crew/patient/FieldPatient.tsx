import { useEffect } from 'react';

import { useAuth } from '@/contexts/session/AuthProvider';
import { Layer } from '@/components/overlays/Layer';

import { CreatePatientModal } from './CreatePatientModal';
import { closeFieldPatient, createPatientOfCall, patientDraftOf, useFieldPatientView } from './patientOfCall';
import { toFieldPatient } from './patientForm';
import { PatientTransferScreen } from './PatientTransferScreen';

/** The patient of the unit's call: the form that begins their chart, and the code that hands them over. */
export function FieldPatient() {
  const { user } = useAuth();
  const view = useFieldPatientView();
  // The next person on this phone sees none of it.
  useEffect(() => closeFieldPatient, []);
  if (!view || !user) return null;
  const { incident, unitIdSearchable } = view;

  if (view.kind === 'create') {
    return (
      <CreatePatientModal
        key={view.ids.chart}
        draftKey={patientDraftOf(incident.id)}
        onClose={closeFieldPatient}
        onSubmit={async (form) => {
          const patient = { userId: user.userId, ...toFieldPatient(form, incident.callType) };
          const chart = await createPatientOfCall(view, patient, view.ids);
          if (chart) closeFieldPatient();
          return chart !== null;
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
