import { inkOn } from '@/theme/ink';
import { radii } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

interface StatusChipProps {
  label: string;
  /** Of the status that it stands for or sets. */
  color: string;
  textColor: string;
  icon?: IconName;
  /** Without it the chip only tells. */
  onPress?: () => void;
  disabled?: boolean;
  /** What a screen reader says in place of the label. */
  accessibilityLabel?: string;
}

/** A word or two on the full colour of a status. */
export function StatusChip({ label, color, textColor, icon, onPress, ...rest }: StatusChipProps) {
  const ink = inkOn(color, textColor);
  const face = (
    <Row
      gap={6}
      padX={12}
      padY={6}
      justify="center"
      background={color as `#${string}`}
      style={{ borderRadius: radii.sm, minHeight: onPress ? 44 : undefined }}
    >
      {icon && <Icon name={icon} size={16} color={ink} />}
      <Text shrink size="label" weight="bold" color={ink}>
        {label}
      </Text>
    </Row>
  );
  if (!onPress) return face;
  return (
    <Touchable onPress={onPress} {...rest}>
      {face}
    </Touchable>
  );
}
