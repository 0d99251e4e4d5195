/*
 * Shows a decision as two large buttons that act as one radio group. The parent holds the answer
 * and passes it back as `value`, which decides the button that is filled.
 */
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { inkOn } from '@/theme/ink';
import { colors } from '@/theme/tokens';

/**
 * The texts also serve as keys, so they must differ.
 */
const ANSWERS = [
  { answer: true, text: 'Yes, authorize', color: '#22c55e' },
  { answer: false, text: 'No, decline', color: '#f59e0b' },
] as const;

interface YesNoToggleProps {
  /** What is decided, for screen readers. */
  label: string;
  /** Null: not answered. */
  value: boolean | null;
  /**
   * Gets true or false, never null: once an answer is given, this control can change it but not
   * take it back.
   */
  onChange: (value: boolean) => void;
}

export function YesNoToggle({ label, value, onChange }: YesNoToggleProps) {
  return (
    <Row role="radiogroup" aria-label={label} gap="sm" align="stretch">
      {ANSWERS.map(({ answer, text, color }) => {
        // Compares strictly, so null matches neither true nor false. A truth test would show an
        // unanswered question as declined.
        const isChosen = value === answer;
        return (
          <TouchableChoice
            key={text}
            isChosen={isChosen}
            look="filled"
            color={color}
            border="inputBorder"
            onPress={() => onChange(answer)}
            style={{ flex: 1, minHeight: 56, padding: 8 }}
          >
            <Text
              size="action"
              weight="semiBold"
              align="center"
              color={isChosen ? inkOn(color, colors.white) : 'textPrimary'}
            >
              {text}
            </Text>
          </TouchableChoice>
        );
      })}
    </Row>
  );
}
