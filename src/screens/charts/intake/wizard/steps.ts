import type { IntakeWizardData } from '@/api/charts/rules/intakeForm';

export interface StepProps {
  data: IntakeWizardData;
  onUpdate: (changes: Partial<IntakeWizardData>) => void;
}

export const STEP_TITLES = [
  'Contact & Arrival',
  'Patient Assessment',
  'Demographics',
  'Allergies & Patient Type',
  'Review & Create',
] as const;

export const LAST_STEP = STEP_TITLES.length - 1;
