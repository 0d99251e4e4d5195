import { colors } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Touchable } from '../basics/Touchable';
import type { ColorValue } from '../basics/useColor';

const STARS = [1, 2, 3, 4, 5];

interface StarRatingProps {
  /** What is rated, for screen readers. */
  label: string;
  /** From 0 to 5. */
  value: number;
  /** Gets 0 when the present rating is tapped again. */
  onChange: (value: number) => void;
  size?: number;
  color?: ColorValue;
  disabled?: boolean;
}

export function StarRating({
  label,
  value,
  onChange,
  size = 28,
  color = 'alert',
  disabled = false,
}: StarRatingProps) {
  return (
    <Row gap="xs" role="radiogroup" aria-label={label}>
      {STARS.map((star) => (
        <Touchable
          key={star}
          accessibilityRole="radio"
          accessibilityLabel={star === 1 ? '1 star' : `${star} stars`}
          aria-checked={star === value}
          disabled={disabled}
          disabledOpacity={1}
          hitSlop={6}
          onPress={() => onChange(star === value ? 0 : star)}
          style={{ alignItems: 'center' }}
        >
          <Icon
            name={star <= value ? 'star' : 'star-outline'}
            size={size}
            color={disabled ? colors.textMuted : color}
          />
        </Touchable>
      ))}
    </Row>
  );
}
