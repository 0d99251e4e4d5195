import { useNavigation } from '@react-navigation/native';

import { fastTrackInterventions, OTC_INTERVENTION_LABEL } from '@/api/charts/interventions';
import { shownInterventions, withInterventions } from '@/api/charts/rules/fastTrack';
import { Column, Row } from '@/components/basics/Box';
import { MedAutocomplete } from '@/components/charts/MedAutocomplete';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { Question } from '@/components/steps/StepPanel';
import { useLoaded } from '@/contexts/data/useLoaded';
import { toggled } from '@/lib/toggled';
import { AllergyChoices } from '@/screens/charts/entry/AllergyChoices';
import { usePickerResult } from '@/screens/charts/record/pickers/usePickerResult';

import { pickedInterventions } from '../pickers/interventionResult';

import type { FastTrackFields } from './fields';
import { TapChip } from './TapChip';

export function InterventionsQuestion({ form, onChange }: FastTrackFields) {
  const { navigate } = useNavigation();
  const { interventions, allergyStatus, allergies } = form;
  const { data, failed } = useLoaded(fastTrackInterventions);
  const catalogue = failed ? [] : data?.map(({ label }) => label);
  const { shown, hiddenCount } = shownInterventions(catalogue, interventions);
  const choose = (labels: string[]) => onChange(withInterventions(labels));
  const expectInterventions = usePickerResult(pickedInterventions, choose);
  const hasMedicine = interventions.includes(OTC_INTERVENTION_LABEL);

  return (
    <>
      <Question label="Interventions">
        <Row wrap gap="sm">
          {shown.map((label) => (
            <TapChip
              key={label}
              label={label}
              role="checkbox"
              isChosen={interventions.includes(label)}
              onPress={() => choose(toggled(interventions, label))}
            />
          ))}
          {hiddenCount > 0 && (
            <TapChip
              label={`More (${hiddenCount})`}
              icon="chevron-forward"
              isDashed
              onPress={() => {
                expectInterventions();
                navigate('InterventionPicker', { currentSelections: interventions });
              }}
            />
          )}
        </Row>
      </Question>
      {/* Allergies that were entered still show if the medicine is deselected, since one may be the reason. */}
      {(hasMedicine || allergyStatus !== '') && (
        <Question label="Allergies">
          <AllergyChoices {...{ allergyStatus, allergies }} onChange={onChange} />
        </Question>
      )}
      {hasMedicine && <Medicine form={form} onChange={onChange} />}
    </>
  );
}

function Medicine({ form, onChange }: FastTrackFields) {
  return (
    <Column gap="md">
      <MedAutocomplete
        label="OTC Medication"
        placeholder="Search OTC medications..."
        allowedTypes={OTC_ONLY}
        value={form.otcMedName}
        onChange={(otcMedName) => onChange({ otcMedName })}
        onSelect={({ name }) => onChange({ otcMedName: name })}
      />
      <TextEditorRow
        label="Dose"
        fieldKey="ftqDose"
        title="OTC Dose"
        icon="flask-outline"
        placeholder="Tap to enter dose..."
        editorPlaceholder="e.g. 400 mg"
        multiline={false}
        value={form.otcMedDose}
        onEdited={(otcMedDose) => onChange({ otcMedDose })}
      />
    </Column>
  );
}

const OTC_ONLY = ['otc'] as const;
