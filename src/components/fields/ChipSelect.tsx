import { colors, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { TouchableChoice } from '../basics/TouchableChoice';
import type { ColorValue } from '../basics/useColor';

interface ChipSelectProps {
  label?: string;
  options: readonly string[];
  /** Shown in place of the options, in their order. */
  displayLabels?: readonly string[];
  value: string;
  /** Called with '' when the chosen option is tapped again. */
  onChange: (option: string) => void;
  /** The chosen option stays chosen when it is tapped again. */
  isKept?: boolean;
  /** Fills the chosen option with the color. Its label is white, so the color must be dark enough. */
  isFilled?: boolean;
  color?: ColorValue;
  disabled?: boolean;
}

/** A choice among short texts, each large enough for a gloved finger. */
export function ChipSelect({
  label,
  options,
  displayLabels = options,
  value,
  onChange,
  isKept = false,
  isFilled,
  color = colors.hvBlue,
  disabled,
}: ChipSelectProps) {
  return (
    <Column gap="sm">
      {label && (
        <Text size="caption" weight="semiBold" color="textSecondary" capitals>
          {label}
        </Text>
      )}
      <Row wrap gap="sm" role="radiogroup" aria-label={label}>
        {options.map((option, index) => {
          const isChosen = option === value;
          return (
            <ChoiceChip
              key={option}
              label={displayLabels[index]!}
              isChosen={isChosen}
              isFilled={isFilled}
              color={color}
              disabled={disabled}
              onPress={() => (isChosen && isKept ? undefined : onChange(isChosen ? '' : option))}
            />
          );
        })}
      </Row>
    </Column>
  );
}

interface ChoiceChipProps {
  label: string;
  isChosen: boolean;
  /** Several options can be chosen at once. */
  isOneOfMany?: boolean;
  isFilled?: boolean;
  color?: ColorValue;
  disabled?: boolean;
  onPress: () => void;
}

export function ChoiceChip({
  label,
  isChosen,
  isOneOfMany = false,
  isFilled = false,
  color = colors.hvBlue,
  disabled,
  onPress,
}: ChoiceChipProps) {
  return (
    <TouchableChoice
      accessibilityRole={isOneOfMany ? 'checkbox' : 'radio'}
      isChosen={isChosen}
      look={isFilled ? 'filled' : 'tinted'}
      color={color}
      background="inputBackground"
      border="inputBorder"
      disabled={disabled}
      onPress={onPress}
      style={{
        minWidth: 64,
        maxWidth: '100%',
        paddingHorizontal: spacing.md,
        paddingVertical: spacing.sm,
        borderRadius: 24,
      }}
    >
      <Text
        align="center"
        weight={isChosen ? 'semiBold' : 'medium'}
        color={isChosen ? (isFilled ? 'primaryContrast' : color) : 'textPrimary'}
      >
        {label}
      </Text>
    </TouchableChoice>
  );
}
