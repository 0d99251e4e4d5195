/*
 * Provides the report steps in which the user picks one answer from a list: the type, the area and
 * the impact. Each step turns its options into a common shape and leaves the drawing to Choices,
 * which marks the current value and reports a press. The choice itself is kept in the form.
 */
import { IMPACT_OPTIONS, REPORT_AREAS, REPORT_TYPE_OPTIONS } from '@/api/support/reportSteps';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { StepPanel } from '@/components/steps/StepPanel';

import type { PanelProps } from './panel';

/**
 * Types above the user's level are not offered. A type with a minLevel of 3 shows at level 3 but
 * not at level 2. The spread keeps the emoji and description for the card.
 */
export function StepReportType({ form, onChange, userLevel }: PanelProps & { userLevel: number }) {
  return (
    <Choices
      title="What would you like to submit?"
      options={REPORT_TYPE_OPTIONS.filter(({ minLevel }) => userLevel >= minLevel).map((option) => ({
        ...option,
        value: option.type,
      }))}
      value={form.reportType}
      onChange={(reportType) => onChange({ reportType })}
    />
  );
}

export function StepArea({ form, onChange }: PanelProps) {
  return (
    <Choices
      title="Where in the app?"
      options={REPORT_AREAS.map(toOption)}
      value={form.area}
      onChange={(area) => onChange({ area })}
    />
  );
}

export function StepImpact({ form, onChange }: PanelProps) {
  return (
    <Choices
      title="Who does this affect?"
      options={IMPACT_OPTIONS.map(toOption)}
      value={form.impact}
      onChange={(impact) => onChange({ impact })}
    />
  );
}

/**
 * The label doubles as the stored value, so rewording an area or impact changes what goes into the
 * form, and a draft holding the old wording would match no card.
 */
const toOption = (label: string) => ({ value: label, label });

/**
 * The type parameter ties the options to the callback, so the type step passes on a report type
 * and not just any string.
 */
interface ChoicesProps<Value extends string> {
  title: string;
  options: readonly { value: Value; label: string; description?: string; emoji?: string }[];
  /**
   * Null means that no card is marked yet.
   */
  value: Value | null;
  onChange: (value: Value) => void;
}

/**
 * Values must be unique within the options, as they serve as React keys and decide which card is
 * marked.
 */
function Choices<Value extends string>({ title, options, value, onChange }: ChoicesProps<Value>) {
  return (
    <StepPanel>
      <Text size="headline" weight="bold" heading={2}>
        {title}
      </Text>
      <Column gap="sm" role="radiogroup" aria-label={title}>
        {options.map((option) => (
          <ChoiceCard
            key={option.value}
            color="primary"
            title={option.label}
            hint={option.description}
            left={
              option.emoji && (
                <Text aria-hidden size="hero">
                  {option.emoji}
                </Text>
              )
            }
            isChosen={option.value === value}
            onPress={() => onChange(option.value)}
          />
        ))}
      </Column>
    </StepPanel>
  );
}
