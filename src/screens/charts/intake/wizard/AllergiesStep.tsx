import { Column } from '../../../../components/basics/Box';
import { Text } from '../../../../components/basics/Text';
import { TextEditorRow } from '../../../../components/editors/TextEditorRow';
import { RowGroup } from '../../../../components/lists/RowGroup';
import { SwitchRow } from '../../../../components/lists/SwitchRow';
import { ChoiceCard } from '../../record/pickers/ChoiceCard';

import { ChoiceTiles } from './ChoiceTiles';
import { ALLERGY_OPTIONS, PATIENT_CLASSIFICATION_OPTIONS } from './options';
import { FollowUp, Question, StepPanel } from './StepPanel';
import type { StepProps } from './steps';

/** What the patient must not be given, and what they are at the event. */
export function AllergiesStep({ data, onUpdate }: StepProps) {
  const { allergyStatus, allergies, patientClassification } = data;
  return (
    <StepPanel>
      <Question label="Allergies">
        <Column gap="sm" role="radiogroup" aria-label="Allergies">
          {ALLERGY_OPTIONS.map(({ key, label, description, icon }) => (
            <ChoiceCard
              key={key}
              title={label}
              icon={icon}
              hint={
                <Text size="note" color="textSecondary">
                  {description}
                </Text>
              }
              isChosen={key === allergyStatus}
              onPress={() => onUpdate({ allergyStatus: key, allergies: key === 'yes' ? allergies : '' })}
            />
          ))}
        </Column>
        {allergyStatus === 'yes' && (
          <TextEditorRow
            label="List Allergies"
            fieldKey="allergies"
            value={allergies}
            placeholder="e.g. Penicillin, Sulfa, Latex..."
            editorPlaceholder="e.g. Penicillin, Sulfa, Latex..."
            icon="list-outline"
            onEdited={(value) => onUpdate({ allergies: value })}
          />
        )}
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
