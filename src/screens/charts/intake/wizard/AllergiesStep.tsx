import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { FollowUp, Question, StepPanel } from '@/components/steps/StepPanel';
import { AllergyChoices } from '@/screens/charts/entry/AllergyChoices';

import { ChoiceTiles } from './ChoiceTiles';
import { PATIENT_CLASSIFICATION_OPTIONS } from './options';
import type { StepProps } from './steps';

/** Asks for the patient's allergies, and whether they are a guest, talent, staff or the public. */
export function AllergiesStep({ data, onUpdate }: StepProps) {
  const { allergyStatus, allergies, patientClassification } = data;
  return (
    <StepPanel>
      <Question label="Allergies">
        <AllergyChoices {...{ allergyStatus, allergies }} onChange={onUpdate} />
      </Question>
      <Question label="Patient Type">
        <ChoiceTiles
          label="Patient Type"
          options={PATIENT_CLASSIFICATION_OPTIONS}
          value={patientClassification}
          onChoose={(key) => onUpdate({ patientClassification: key })}
        />
      </Question>
      {patientClassification === 'staff' && (
        <FollowUp>
          <TextEditorRow
            label="Department"
            fieldKey="staffDepartment"
            value={data.staffDepartment}
            placeholder="e.g. Production, Security, Medical..."
            icon="business-outline"
            multiline={false}
            onEdited={(value) => onUpdate({ staffDepartment: value })}
          />
          <RowGroup>
            <SwitchRow
              title="Manager notified"
              value={data.managerNotified}
              onValueChange={(managerNotified) => onUpdate({ managerNotified })}
            />
          </RowGroup>
        </FollowUp>
      )}
    </StepPanel>
  );
}
