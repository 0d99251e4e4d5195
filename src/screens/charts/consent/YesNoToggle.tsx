import { Row } from '../../../components/basics/Box';
import { Text } from '../../../components/basics/Text';
import { Touchable } from '../../../components/basics/Touchable';
import { useColor } from '../../../components/basics/useColor';
import { inkOn } from '../../../components/dispatch/useStatusInk';
import { colors, radii } from '../../../theme/tokens';

const ANSWERS = [
  { answer: true, text: 'Yes, authorize', color: '#22c55e' },
  { answer: false, text: 'No, decline', color: '#f59e0b' },
];

interface YesNoToggleProps {
  /** What is decided, for screen readers. */
  label: string;
  /** Null: not answered. */
  value: boolean | null;
  onChange: (value: boolean) => void;
}

export function YesNoToggle({ label, value, onChange }: YesNoToggleProps) {
  const ground = useColor('surface');
  const line = useColor('inputBorder');
  return (
    <Row role="radiogroup" aria-label={label} gap="sm" align="stretch">
      {ANSWERS.map(({ answer, text, color }) => {
        const isChosen = value === answer;
        return (
          <Touchable
            key={text}
            accessibilityRole="radio"
            aria-checked={isChosen}
            onPress={() => onChange(answer)}
            style={{
              flex: 1,
              minHeight: 56,
              padding: 8,
              borderWidth: 1,
              borderRadius: radii.md,
              borderColor: isChosen ? color : line,
              backgroundColor: isChosen ? color : ground,
            }}
          >
            <Text
              size="action"
              weight="semiBold"
              align="center"
              color={isChosen ? inkOn(color, colors.white) : 'textPrimary'}
            >
              {text}
            </Text>
          </Touchable>
        );
      })}
    </Row>
  );
}
