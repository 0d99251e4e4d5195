import { useWindowDimensions } from 'react-native';

import { radii, spacing } from '@/theme/tokens';
import { Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor, type ColorValue } from '@/components/basics/useColor';

interface AnswerButtonProps {
  label: string;
  accessibilityLabel?: string;
  icon?: IconName;
  ink: ColorValue;
  fill?: ColorValue;
  line?: ColorValue;
  onPress: () => void;
  disabled?: boolean;
  /** Shows a spinner and takes no taps. */
  busy?: boolean;
  /** For a small card. */
  compact?: boolean;
}

/** One of a few buttons side by side, such as the answers to a question. */
export function AnswerButton({
  label,
  accessibilityLabel = label,
  icon,
  ink,
  fill,
  line,
  onPress,
  disabled,
  busy = false,
  compact = false,
}: AnswerButtonProps) {
  const { fontScale } = useWindowDimensions();
  const backgroundColor = useColor(fill);
  const borderColor = useColor(line);
  return (
    <Touchable
      accessibilityLabel={accessibilityLabel}
      aria-busy={busy}
      disabled={disabled || busy}
      disabledOpacity={busy ? 1 : 0.4}
      onPress={onPress}
      style={{
        flexGrow: 1,
        // In a row that wraps, large text puts the buttons below each other.
        flexBasis: (compact ? 100 : 120) * Math.max(1, fontScale),
        minHeight: compact ? 48 : 56,
        paddingHorizontal: spacing.sm,
        paddingVertical: spacing.sm,
        borderRadius: radii.md,
        borderWidth: line ? 1 : 0,
        backgroundColor,
        borderColor,
      }}
    >
      <Row gap="xs" justify="center">
        {busy ? <Spinner color={ink} /> : icon && <Icon name={icon} size={compact ? 14 : 18} color={ink} />}
        <Text shrink size={compact ? 'note' : 'body'} weight="bold" color={ink} align="center">
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}
