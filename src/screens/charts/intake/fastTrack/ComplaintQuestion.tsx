import { useNavigation } from '@react-navigation/native';

import type { PatientType } from '@/api/charts/complaints';
import { FAST_TRACK_COMPLAINTS } from '@/api/charts/rules/fastTrack';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Question } from '@/components/steps/StepPanel';
import { showAlert } from '@/services/alert';
import { usePickerResult } from '@/screens/charts/record/pickers/usePickerResult';

import { pickedComplaint } from '../pickers/pickerResults';

import type { FastTrackFields } from './fields';
import { TapChip } from './TapChip';

/** Asks what the patient came in for. After the choice, the other complaints make room for the next question. */
export function ComplaintQuestion({ form, onChange }: FastTrackFields) {
  const { navigate } = useNavigation();
  const { chiefComplaint } = form;
  const expectComplaint = usePickerResult(pickedComplaint, ({ complaint, patientType }) =>
    onChange({ chiefComplaint: complaint, patientType }),
  );

  function search(patientType: PatientType) {
    expectComplaint();
    navigate('ChiefComplaintPicker', { patientType, currentComplaint: chiefComplaint });
  }

  function askForKind() {
    showAlert('Injury or illness?', 'Pick the category to search complaints.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Injured', onPress: () => search('injured') },
      { text: 'Sick', onPress: () => search('sick') },
    ]);
  }

  const clear = () => onChange({ chiefComplaint: '' });

  return (
    <Question label="Chief Complaint">
      {chiefComplaint ? (
        <Row wrap gap="sm">
          <TapChip label={chiefComplaint} role="radio" isChosen onPress={clear} />
          <Button kind="plain" icon="pencil" label="Change" onPress={clear} />
        </Row>
      ) : (
        <Row wrap gap="sm" role="radiogroup" aria-label="Chief Complaint">
          {FAST_TRACK_COMPLAINTS.map(({ label, type }) => (
            <TapChip
              key={label}
              label={label}
              role="radio"
              onPress={() => onChange({ chiefComplaint: label, patientType: type })}
            />
          ))}
          <TapChip label="Something else…" icon="search" isDashed onPress={askForKind} />
        </Row>
      )}
    </Question>
  );
}
