/*
 * Draws the steps for the radio, the medical equipment and the vehicle. Each step shows `values`
 * and keeps no copy: typing, switching or choosing calls `onUpdate` with just the changed field,
 * and the new value returns through the props. The medical switches and the choices come from
 * option lists in the API module, so a new entry there appears here without another change.
 */
import {
  CARE_LEVELS,
  MEDICAL_EQUIPMENT,
  RADIO_ATTACHMENTS,
  TRANSPORT_CAPABILITIES,
  type TurnoutFormData,
} from '@/api/turnout/equipment';
import { Column } from '@/components/basics/Box';
import type { IconName } from '@/components/basics/Icon';
import { Section } from '@/components/basics/SectionTitle';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { FormField } from '@/components/fields/FormField';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { colors } from '@/theme/tokens';

interface StepProps {
  values: TurnoutFormData;
  /**
   * Takes just the fields that changed. The form lays them over what was entered before, so a step
   * must not send fields that the user left alone: they would count as entered too.
   */
  onUpdate: (changes: Partial<TurnoutFormData>) => void;
}

export function RadioStep({ values, onUpdate }: StepProps) {
  return (
    <Section
      title="Radio Assignment"
      hint="Enter the radio number and select an attachment type. Skip if no radio is being issued."
    >
      <FormField
        label="Radio Number"
        placeholder="e.g. CH-14"
        autoCapitalize="characters"
        autoCorrect={false}
        value={values.radioNumber}
        onChangeText={(radioNumber) => onUpdate({ radioNumber })}
      />
      <Choices
        label="Attachment Type"
        options={RADIO_ATTACHMENTS}
        value={values.radioAttachment}
        onChoose={(radioAttachment) => onUpdate({ radioAttachment })}
      />
    </Section>
  );
}

/**
 * `field` is both the key of the row and the name of the form value, so each switch reads and
 * writes the same field. The computed key lets one handler serve the whole list.
 */
export function MedicalEquipmentStep({ values, onUpdate }: StepProps) {
  return (
    <Section title="Medical Equipment" hint="Toggle the equipment being issued to this crew member.">
      <RowGroup>
        {MEDICAL_EQUIPMENT.map(({ field, label, icon }) => (
          <SwitchRow
            key={field}
            icon={icon}
            iconColor={colors.hvBlue}
            title={label}
            value={values[field]}
            onValueChange={(isGiven) => onUpdate({ [field]: isGiven })}
          />
        ))}
      </RowGroup>
    </Section>
  );
}

export function VehicleStep({ values, onUpdate, unit = 'this unit' }: StepProps & { unit?: string }) {
  return (
    <Section
      title="Vehicle Assignment"
      hint={`Unit ${unit} — assign the physical vehicle and its capabilities.`}
    >
      <FormField
        label="Vehicle ID / Fleet #"
        placeholder="e.g. Cart-07, Amb-3"
        autoCapitalize="words"
        autoCorrect={false}
        value={values.vehicleId}
        onChangeText={(vehicleId) => onUpdate({ vehicleId })}
      />
      <Choices
        label="Care Level"
        options={CARE_LEVELS}
        value={values.careLevel}
        onChoose={(careLevel) => onUpdate({ careLevel })}
      />
      <Choices
        label="Transport Capability"
        options={TRANSPORT_CAPABILITIES}
        value={values.transportCapability}
        onChoose={(transportCapability) => onUpdate({ transportCapability })}
      />
    </Section>
  );
}

interface ChoicesProps {
  label: string;
  options: readonly { value: string; label: string; icon: IconName }[];
  value: string;
  onChoose: (value: string) => void;
}

/**
 * The chosen card is the one whose value equals `value`, so a value that is in no option leaves
 * all cards unchosen. Pressing the chosen card sends the same value again: a choice can be changed
 * here but not cleared.
 */
function Choices({ label, options, value, onChoose }: ChoicesProps) {
  return (
    <Section title={label}>
      <Column gap="sm" role="radiogroup" aria-label={label}>
        {options.map((option) => (
          <ChoiceCard
            key={option.value}
            title={option.label}
            icon={option.icon}
            color={colors.hvBlue}
            isChosen={option.value === value}
            onPress={() => onChoose(option.value)}
          />
        ))}
      </Column>
    </Section>
  );
}
