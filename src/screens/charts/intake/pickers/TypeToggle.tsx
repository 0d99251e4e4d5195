import type { PatientType } from '../../../../api/charts/complaints';
import { Row } from '../../../../components/basics/Box';
import { Icon } from '../../../../components/basics/Icon';
import { Text } from '../../../../components/basics/Text';
import { Touchable } from '../../../../components/basics/Touchable';
import { useColor } from '../../../../components/basics/useColor';
import { colors, radii, spacing } from '../../../../theme/tokens';
import { PATIENT_TYPES } from '../wizard/options';

interface TypeToggleProps {
  value: PatientType;
  onChange: (type: PatientType) => void;
}

/** Injured or sick: each has complaints of its own. */
export function TypeToggle({ value, onChange }: TypeToggleProps) {
  const ground = useColor('surface');
  const line = useColor('cardBorder');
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
          <Touchable
            key={key}
            accessibilityRole="radio"
            aria-checked={isChosen}
            onPress={() => onChange(key)}
            style={{
              flex: 1,
              minHeight: 52,
              borderWidth: 1,
              borderRadius: radii.md,
              borderColor: isChosen ? colors.hvRed : line,
              backgroundColor: isChosen ? colors.hvRed : ground,
            }}
          >
            <Row gap="sm" justify="center">
              <Icon name={icon} color={ink} />
              <Text size="action" weight="semiBold" color={ink}>
                {label}
              </Text>
            </Row>
          </Touchable>
        );
      })}
    </Row>
  );
}
