import { StyleSheet } from 'react-native';

import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { colors, spacing } from '@/theme/tokens';

interface TapChipProps {
  label: string;
  /** Left out if the chip opens something. */
  role?: 'radio' | 'checkbox';
  isChosen?: boolean;
  icon?: IconName;
  /** The chip leads to more choices. */
  isDashed?: boolean;
  /** While it is selected. */
  color?: `#${string}`;
  onPress: () => void;
}

/** A short answer that a thumb in a glove hits. */
export function TapChip({
  label,
  role,
  isChosen = false,
  icon,
  isDashed,
  color = colors.hvRed,
  onPress,
}: TapChipProps) {
  const ink = isChosen ? colors.white : 'textPrimary';
  return (
    <TouchableChoice
      accessibilityRole={role ?? 'button'}
      aria-checked={role && isChosen}
      isChosen={isChosen}
      look="filled"
      color={color}
      border={isDashed ? 'iconSecondary' : 'cardBorder'}
      onPress={onPress}
      style={{
        maxWidth: '100%',
        minHeight: 52,
        paddingHorizontal: role ? spacing.lg : spacing.md,
        paddingVertical: spacing.xs,
        borderRadius: 26,
        borderStyle: isDashed ? 'dashed' : 'solid',
      }}
    >
      {/* The checkmark lies in the chip's margin, so that the chips after it don't move away from a quick second tap. */}
      {isChosen && (
        <Column justify="center" style={styles.mark}>
          <Icon name="checkmark" size={18} color={ink} />
        </Column>
      )}
      <Row gap={6} justify="center">
        {icon && <Icon name={icon} size={18} color={ink} />}
        <Text shrink weight="semiBold" color={ink}>
          {label}
        </Text>
      </Row>
    </TouchableChoice>
  );
}

const styles = StyleSheet.create({ mark: { position: 'absolute', top: 0, bottom: 0, left: 4 } });
