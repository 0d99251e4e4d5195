import { View } from 'react-native';

import { colors, spacing } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { useInk } from '../basics/useColor';

interface StepDotsProps {
  /** The index of the current step. */
  step: number;
  count: number;
  /** Doesn't mark the earlier steps as done, for steps that may be left unfinished. */
  marksCurrentOnly?: boolean;
}

export function StepDots({ step, count, marksCurrentOnly = false }: StepDotsProps) {
  const ring = useInk('textMuted', 'icon');
  const done = useInk(colors.hvRed, 'icon');
  const isMarked = (index: number) => (marksCurrentOnly ? index === step : index <= step);
  return (
    <Row
      accessible
      role="img"
      aria-label={`Step ${step + 1} of ${count}`}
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
            borderColor: isMarked(index) ? done : ring,
            backgroundColor: isMarked(index) ? done : undefined,
          }}
        />
      ))}
    </Row>
  );
}
