import { useWindowDimensions, type ViewStyle } from 'react-native';

import { tint } from '../../theme/tint';
import { colors } from '../../theme/tokens';
import { Column, Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';

/** Of the system's text size, for all to stand side by side. */
const MOST_GROWTH = 1.3;

/** The lines at the outer edges lie below the frame. */
const SEGMENT: ViewStyle = {
  flexGrow: 1,
  flexShrink: 1,
  minHeight: 48,
  paddingVertical: 8,
  paddingHorizontal: 2,
  marginTop: -1,
  marginLeft: -1,
  borderTopWidth: 1,
  borderLeftWidth: 1,
};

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
  const borderColor = useColor('inputBorder');
  const isLarge = useWindowDimensions().fontScale > MOST_GROWTH;
  return (
    <Column gap="sm">
      <Text size="tiny" color="textQuiet" capitals>
        {label}
      </Text>
      <Row
        wrap
        role="radiogroup"
        aria-label={label}
        align="stretch"
        background="inputBackground"
        border="inputBorder"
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
                SEGMENT,
                { borderColor, flexBasis: isLarge ? '45%' : 0 },
                selected && { backgroundColor: tint(colors.hvBlue, '30') },
              ]}
            >
              <Text
                size="label"
                align="center"
                weight={selected ? 'bold' : 'regular'}
                color={selected ? colors.hvBlue : 'textSecondary'}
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
