/*
 * Draws a wide, filled button whose label, icon and spinner share one ink color, chosen with the
 * background in view. It keeps no state: the caller says when it is busy.
 */
import { Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { inkOn } from '@/theme/ink';
import { colors, radii, spacing } from '@/theme/tokens';

interface ActionButtonProps {
  label: string;
  icon: IconName;
  /** The color of the status that the button sets, if it sets one. */
  color: string;
  /**
   * The preferred ink, white if left out. `inkOn` receives it along with the background and has
   * the last word on what is drawn.
   */
  textColor?: string;
  /**
   * Blocks presses just as `disabled` does, and also puts the spinner in the icon's place.
   */
  busy?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

/** A wide button in the color of what it brings about. */
export function ActionButton({
  label,
  icon,
  color,
  textColor = colors.white,
  busy = false,
  disabled = false,
  onPress,
}: ActionButtonProps) {
  const ink = inkOn(color, textColor);
  return (
    <Touchable
      accessibilityLabel={label}
      disabled={disabled || busy}
      onPress={onPress}
      style={{ minHeight: 56, borderRadius: radii.md, padding: spacing.sm, backgroundColor: color }}
    >
      <Row gap="sm" justify="center">
        {busy ? <Spinner color={ink} /> : <Icon name={icon} color={ink} />}
        <Text shrink size="action" weight="semiBold" align="center" color={ink}>
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}
