/*
 * Draws a pill whose fill, border and ink follow `selected`, inside a Touchable that takes the
 * tap. It keeps no state: a tap only calls `onPress`, and the look changes once the parent passes
 * a new `selected`. The role decides how the selection reaches screen readers: as selected for a
 * tab, as checked for a radio or checkbox.
 */
import { Row } from './Box';
import { Icon, type IconName } from './Icon';
import { Text } from './Text';
import { Touchable } from './Touchable';

interface ChipProps {
  label: string;
  selected: boolean;
  onPress: () => void;
  icon?: IconName;
  /**
   * Lowers the pill from 38 to 34 points; the area that takes taps stays at least 44 high, the
   * minimum of Touchable.
   */
  small?: boolean;
  /** The chip's role for screen readers. A `button` must say in its accessibility label whether it is selected. */
  role?: 'tab' | 'radio' | 'checkbox' | 'button';
  accessibilityLabel?: string;
}

/** One of a few short choices side by side. */
export function Chip({
  label,
  selected,
  onPress,
  icon,
  small = false,
  role = 'radio',
  accessibilityLabel,
}: ChipProps) {
  const ink = selected ? 'primaryContrast' : 'textSecondary';
  return (
    <Touchable
      accessibilityLabel={accessibilityLabel}
      accessibilityRole={role}
      aria-selected={role === 'tab' ? selected : undefined}
      aria-checked={role === 'radio' || role === 'checkbox' ? selected : undefined}
      onPress={onPress}
      style={{ maxWidth: '100%' }}
    >
      <Row
        gap="xs"
        padX={small ? 12 : 'md'}
        background={selected ? 'primary' : 'surface'}
        border={selected ? 'primary' : small ? 'inputBorder' : 'cardBorder'}
        style={{ minHeight: small ? 34 : 38, borderRadius: 99 }}
      >
        {icon && <Icon name={icon} size={14} color={ink} />}
        <Text shrink size={small ? 'note' : 'label'} weight="semiBold" color={ink}>
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}
