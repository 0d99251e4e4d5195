import type { IntakeWizardData } from '@/api/charts/rules/intakeForm';
import type { IconName } from '@/components/basics/Icon';

interface Option<Key> {
  /** Some keys are stored with the chart as they are. */
  key: Exclude<Key, ''>;
  label: string;
  icon: IconName;
}

interface ExplainedOption<Key> extends Option<Key> {
  description: string;
}

export const CONTACT_POINTS: readonly ExplainedOption<IntakeWizardData['contactPoint']>[] = [
  {
    key: 'field_contact',
    label: 'Field Contact',
    description: 'Patient contacted in the field',
    icon: 'locate-outline',
  },
  {
    key: 'tent_arrival',
    label: 'Medical Tent',
    description: 'Patient arrived at medical facility',
    icon: 'business-outline',
  },
];

export const ARRIVAL_METHODS: readonly ExplainedOption<IntakeWizardData['arrivalMethod']>[] = [
  {
    key: 'Self-Ambulated',
    label: 'Self-Ambulated',
    description: 'Patient walked in on their own',
    icon: 'walk-outline',
  },
  {
    key: 'Friend/Family',
    label: 'Friend / Family',
    description: 'Brought in by a friend or family member',
    icon: 'people-outline',
  },
  {
    key: 'Event Staff',
    label: 'Event Staff',
    description: 'Brought in by security or production',
    icon: 'shield-outline',
  },
  {
    key: 'Halvoric Unit',
    label: 'Halvoric Unit',
    description: 'Brought in by a Halvoric unit',
    icon: 'medkit-outline',
  },
];

export const PATIENT_TYPES: readonly Option<IntakeWizardData['patientType']>[] = [
  { key: 'injured', label: 'Injured', icon: 'bandage-outline' },
  { key: 'sick', label: 'Sick', icon: 'thermometer-outline' },
];

export const SEXES = ['Male', 'Female', 'Non-binary'] as const;

export const CLOTHING_COLORS = [
  'Blue',
  'Red',
  'Green',
  'Black',
  'White',
  'Gray',
  'Yellow',
  'Orange',
  'Purple',
  'Brown',
] as const;

export const ALLERGY_OPTIONS: readonly ExplainedOption<IntakeWizardData['allergyStatus']>[] = [
  {
    key: 'nkda',
    label: 'NKDA',
    description: 'No Known Drug Allergies',
    icon: 'checkmark-circle-outline',
  },
  { key: 'yes', label: 'Yes', description: 'Patient has known allergies', icon: 'alert-circle-outline' },
  {
    key: 'unknown',
    label: 'Unknown',
    description: 'Allergy status not determined',
    icon: 'help-circle-outline',
  },
];

export const PATIENT_CLASSIFICATION_OPTIONS: readonly Option<IntakeWizardData['patientClassification']>[] = [
  { key: 'guest', label: 'Guest', icon: 'people' },
  { key: 'talent', label: 'Talent', icon: 'star' },
  { key: 'staff', label: 'Staff', icon: 'briefcase' },
  { key: 'public', label: 'Public', icon: 'person' },
];
