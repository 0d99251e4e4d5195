import { Spinner } from '@/components/basics/Spinner';
import { colors, radii, spacing } from '@/theme/tokens';

import { Column, Row } from './Box';
import { Icon, type IconName } from './Icon';
import { Text } from './Text';
import { MIN_TOUCH_SIZE, Touchable } from './Touchable';
import { useColor, type ColorValue } from './useColor';
import { useIsTextLarge, useIsTight } from './useTextRoom';

/**
 * `primary` is the one thing that a screen is for, `secondary` what one may do beside it, `plain` a way out, `caution` what
 * is worth a second thought, `destructive` what can't be taken back, `discard` the same where it must not be the loudest
 * answer, and `done` what has been granted or reached. `go` and `stop` lead through a shift: they are seen first, also in
 * the sun.
 */
export type ButtonKind =
  'primary' | 'secondary' | 'plain' | 'caution' | 'destructive' | 'discard' | 'done' | 'go' | 'stop';

interface ButtonProps {
  label: string;
  onPress: () => void;
  kind?: ButtonKind;
  icon?: IconName;
  /** As wide as its words, for what must not be hit by accident or stands beside something greater. */
  isSmall?: boolean;
  /** Shows a spinner and takes no taps. */
  busy?: boolean;
  disabled?: boolean;
  /** What is missing before it can be pressed; until then it takes no taps, and says so above itself. */
  missing?: string | false | null;
  /** What a screen reader says in place of the label. */
  accessibilityLabel?: string;
}

interface ButtonLooks {
  fill?: ColorValue;
  line?: ColorValue;
  /** The color of the label, and of the icon unless `iconInk` is given. */
  ink: ColorValue;
  iconInk?: ColorValue;
}

const LOOKS: Record<ButtonKind, ButtonLooks> = {
  primary: { fill: 'primary', ink: 'primaryContrast' },
  secondary: { fill: 'card', line: 'cardBorder', ink: 'textPrimary' },
  plain: { ink: 'textSecondary' },
  caution: { line: 'alert', ink: 'textPrimary', iconInk: 'alert' },
  destructive: { line: 'destructive', ink: 'destructive' },
  discard: { ink: 'destructive' },
  done: { fill: colors.selectedGreen, ink: colors.background },
  go: { fill: colors.success, ink: colors.background },
  stop: { fill: '#D70015', ink: colors.white },
};

/** The looks of a button that can't be pressed yet: pale, but still readable. */
const OFF: ButtonLooks = { fill: 'inputBackground', line: 'inputBorder', ink: 'textQuiet' };

export function Button({
  label,
  onPress,
  kind = 'primary',
  icon,
  isSmall = false,
  busy = false,
  missing,
  disabled = Boolean(missing),
  accessibilityLabel = label,
}: ButtonProps) {
  const { fill, line, ink, iconInk = ink } = disabled && kind !== 'plain' ? OFF : LOOKS[kind];
  const isLarge = useIsTextLarge();
  const isTight = useIsTight();
  const backgroundColor = useColor(fill);
  const borderColor = useColor(line);
  const button = (
    <Touchable
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={missing || undefined}
      aria-busy={busy}
      disabled={disabled || busy}
      disabledOpacity={disabled && kind === 'plain' ? undefined : 1}
      onPress={onPress}
      style={[
        { minHeight: 56, borderRadius: radii.md, paddingHorizontal: spacing.lg, paddingVertical: spacing.sm },
        isSmall && { minHeight: MIN_TOUCH_SIZE, paddingHorizontal: spacing.md, alignSelf: 'flex-start' },
        // Words in large letters need the room.
        isLarge && { paddingHorizontal: spacing.sm, maxWidth: '100%' },
        fill && { backgroundColor },
        line && { borderWidth: 1, borderColor },
      ]}
    >
      <Row gap="sm" justify="center">
        {busy ? <Spinner color={ink} /> : icon && !isTight && <Icon name={icon} color={iconInk} />}
        <Text shrink size={isSmall ? 'label' : 'action'} weight="semiBold" color={ink} align="center">
          {label}
        </Text>
      </Row>
    </Touchable>
  );
  if (!missing) return button;
  return (
    <Column gap="xs">
      <Text size="note" color="textSecondary" align="center">
        {missing}
      </Text>
      {button}
    </Column>
  );
}
