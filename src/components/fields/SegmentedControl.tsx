import { readableInk, TEXT_CONTRAST } from '../../theme/ink';
import { tint } from '../../theme/tint';
import { colors } from '../../theme/tokens';
import { Column, Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

/** The same in both modes. */
const BOX = '#1a1a1a';
const LINE = '#333333';
const INK = '#888888';
const CHOSEN_INK = readableInk(colors.hvBlue, [BOX], TEXT_CONTRAST) as `#${string}`;

interface SegmentedControlProps {
  label: string;
  /** Each is both what is shown and what is reported. */
  options: readonly string[];
  /** Shown in place of the options, in their order. */
  displayLabels?: readonly string[];
  value: string;
  /** Called with '' when the chosen one is tapped again. */
  onChange: (option: string) => void;
}

/** A choice among a few short texts that can be withdrawn. */
export function SegmentedControl({
  label,
  options,
  displayLabels = options,
  value,
  onChange,
}: SegmentedControlProps) {
  return (
    <Column gap="sm">
      <Text size="tiny" color="textQuiet" capitals>
        {label}
      </Text>
      <Row
        role="radiogroup"
        aria-label={label}
        align="stretch"
        background={BOX}
        border={LINE}
        radius="md"
        style={{ overflow: 'hidden' }}
      >
        {options.map((option, index) => {
          const selected = option === value;
          return (
            <Touchable
              key={option}
              accessibilityRole="radio"
              aria-checked={selected}
              onPress={() => onChange(selected ? '' : option)}
              style={[
                { flex: 1, minHeight: 48, padding: 8 },
                index > 0 && { borderLeftWidth: 1, borderLeftColor: LINE },
                selected && { backgroundColor: tint(colors.hvBlue, '18') },
              ]}
            >
              <Text
                size="label"
                align="center"
                weight={selected ? 'semiBold' : 'regular'}
                color={selected ? CHOSEN_INK : INK}
              >
                {displayLabels[index]}
              </Text>
            </Touchable>
          );
        })}
      </Row>
    </Column>
  );
}
