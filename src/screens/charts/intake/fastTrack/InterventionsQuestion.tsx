import { useNavigation } from '@react-navigation/native';

import { fastTrackInterventions, OTC_INTERVENTION_LABEL } from '@/api/charts/interventions';
import { shownInterventions, withInterventions } from '@/api/charts/rules/fastTrack';
import { Column, Row } from '@/components/basics/Box';
import { MedAutocomplete } from '@/components/charts/MedAutocomplete';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { Question } from '@/components/steps/StepPanel';
import { useLoaded } from '@/contexts/data/useLoaded';
import { toggled } from '@/lib/toggled';
import { usePickerResult } from '@/screens/charts/record/pickers/usePickerResult';

import { pickedInterventions } from '../pickers/interventionResult';

import type { FastTrackFields } from './fields';
import { TapChip } from './TapChip';

/** What was done. */
export function InterventionsQuestion({ form, onChange }: FastTrackFields) {
  const { navigate } = useNavigation();
  const { interventions } = form;
  const { data, failed } = useLoaded(fastTrackInterventions);
  const catalogue = failed ? [] : data?.map(({ label }) => label);
  const { shown, hiddenCount } = shownInterventions(catalogue, interventions);
  const choose = (labels: string[]) => onChange(withInterventions(labels));
  const expectInterventions = usePickerResult(pickedInterventions, choose);

  return (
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
      {interventions.includes(OTC_INTERVENTION_LABEL) && <Medicine form={form} onChange={onChange} />}
    </Question>
  );
}

function Medicine({ form, onChange }: FastTrackFields) {
  return (
    <Column gap="md" style={{ paddingTop: 8 }}>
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
