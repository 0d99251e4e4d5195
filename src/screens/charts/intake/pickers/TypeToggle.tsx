import type { PatientType } from '@/api/charts/complaints';
import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { colors, spacing } from '@/theme/tokens';

import { PATIENT_TYPES } from '../wizard/options';

interface TypeToggleProps {
  value: PatientType;
  onChange: (type: PatientType) => void;
}

/** Injured or sick: each has complaints of its own. */
export function TypeToggle({ value, onChange }: TypeToggleProps) {
  return (
    <Row
      gap="sm"
      role="radiogroup"
      aria-label="Patient Type"
      style={{ paddingHorizontal: spacing.md, paddingTop: 12 }}
    >
      {PATIENT_TYPES.map(({ key, label, icon }) => {
        const isChosen = key === value;
        const ink = isChosen ? colors.white : 'textPrimary';
        return (
          <TouchableChoice
            key={key}
            isChosen={isChosen}
            look="filled"
            onPress={() => onChange(key)}
            style={{ flex: 1, minHeight: 52 }}
          >
            <Row gap="sm" justify="center">
              <Icon name={icon} color={ink} />
              <Text size="action" weight="semiBold" color={ink}>
                {label}
              </Text>
            </Row>
          </TouchableChoice>
        );
      })}
    </Row>
  );
}
