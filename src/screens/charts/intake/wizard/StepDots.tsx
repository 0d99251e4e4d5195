import { View } from 'react-native';

import { Row } from '../../../../components/basics/Box';
import { useInk } from '../../../../components/basics/useColor';
import { colors, spacing } from '../../../../theme/tokens';

interface StepDotsProps {
  /** From 0. */
  step: number;
  count: number;
}

export function StepDots({ step, count }: StepDotsProps) {
  const ring = useInk('textMuted', 'icon');
  const done = useInk(colors.hvRed, 'icon');
  return (
    <Row
      accessible
      accessibilityLabel={`Step ${step + 1} of ${count}`}
      justify="center"
      gap={12}
      background="surface"
      style={{ paddingVertical: spacing.sm }}
    >
      {Array.from({ length: count }, (_, index) => (
        <View
          key={index}
          style={{
            width: 12,
            height: 12,
            borderRadius: 6,
            borderWidth: 2,
            borderColor: index <= step ? done : ring,
            backgroundColor: index <= step ? done : undefined,
          }}
        />
      ))}
    </Row>
  );
}
