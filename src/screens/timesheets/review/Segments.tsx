/*
 * Draws a row of equally wide choices that behaves as a radio group, with the chosen key held by
 * the parent.
 */
import { Row } from '../../../components/basics/Box';
import { Text } from '../../../components/basics/Text';
import { Touchable } from '../../../components/basics/Touchable';
import { colors } from '../../../theme/tokens';

/**
 * The type parameter ties `options`, `value` and `onChange` together, so a parent with a narrow
 * union of keys gets that union back.
 */
interface SegmentsProps<Key extends string> {
  label: string;
  /**
   * The keys must differ from each other: they identify the drawn items, and two equal ones would
   * both appear chosen.
   */
  options: readonly { key: Key; label: string }[];
  value: Key;
  onChange: (key: Key) => void;
}

/** One of two or three short words, of which one is always chosen. */
export function Segments<Key extends string>({ label, options, value, onChange }: SegmentsProps<Key>) {
  return (
    <Row
      role="radiogroup"
      aria-label={label}
      align="stretch"
      background="inputBackground"
      border="inputBorder"
      radius="md"
      style={{ overflow: 'hidden' }}
    >
      {options.map((option) => {
        // Derived on each draw, so a press shows no effect until the parent passes the new
        // `value`. Pressing the chosen option calls `onChange` again.
        const isChosen = option.key === value;
        return (
          <Touchable
            key={option.key}
            accessibilityRole="radio"
            aria-checked={isChosen}
            onPress={() => onChange(option.key)}
            style={[{ flex: 1, minHeight: 48 }, isChosen && { backgroundColor: colors.hvRed }]}
          >
            <Text
              align="center"
              weight={isChosen ? 'semiBold' : 'regular'}
              color={isChosen ? colors.white : 'textPrimary'}
            >
              {option.label}
            </Text>
          </Touchable>
        );
      })}
    </Row>
  );
}
