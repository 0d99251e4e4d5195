import type { AskedAllergies } from '@/api/charts/rules/allergies';
import { Column } from '@/components/basics/Box';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { ChoiceCard } from '@/components/fields/ChoiceCard';

import { ALLERGY_OPTIONS } from '../intake/wizard/options';

const LIST_HINT = 'e.g. Penicillin, Sulfa, Latex...';

/** Whether the patient has allergies, and which. */
export function AllergyChoices({
  allergyStatus,
  allergies,
  onChange,
}: AskedAllergies & { onChange: (changes: AskedAllergies) => void }) {
  return (
    <>
      <Column gap="sm" role="radiogroup" aria-label="Allergies">
        {ALLERGY_OPTIONS.map(({ key, label, description, icon }) => (
          <ChoiceCard
            key={key}
            title={label}
            icon={icon}
            hint={description}
            isChosen={key === allergyStatus}
            onPress={() => onChange({ allergyStatus: key, allergies: key === 'yes' ? allergies : '' })}
          />
        ))}
      </Column>
      {allergyStatus === 'yes' && (
        <TextEditorRow
          label="List Allergies"
          fieldKey="allergies"
          icon="list-outline"
          placeholder={LIST_HINT}
          editorPlaceholder={LIST_HINT}
          autoCorrect={false}
          value={allergies}
          onEdited={(list) => onChange({ allergyStatus, allergies: list })}
        />
      )}
    </>
  );
}
