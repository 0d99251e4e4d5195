import { colors } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Text, type TextProps } from '../basics/Text';
import { ChoiceChip } from '../fields/ChipSelect';

interface YesNoRowProps extends Pick<TextProps, 'size' | 'weight'> {
  label: string;
  /** Null if nobody has asked the question yet. */
  value: boolean | null;
  disabled?: boolean;
  onAnswer: (answer: boolean) => void;
}

export function YesNoRow({ label, value, disabled, onAnswer, size, weight = 'medium' }: YesNoRowProps) {
  return (
    <Row gap="sm" wrap role="radiogroup" aria-label={label}>
      <Text size={size} weight={weight} style={{ flexGrow: 1, flexShrink: 1 }}>
        {label}
      </Text>
      <Row gap="sm">
        <ChoiceChip
          label="Yes"
          color="success"
          isChosen={value === true}
          disabled={disabled}
          onPress={() => onAnswer(true)}
        />
        <ChoiceChip
          label="No"
          color={colors.hvRed}
          isChosen={value === false}
          disabled={disabled}
          onPress={() => onAnswer(false)}
        />
      </Row>
    </Row>
  );
}
