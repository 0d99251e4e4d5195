import { useWindowDimensions, type ViewStyle } from 'react-native';

import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';

/** Up to this text size of the phone, all segments fit side by side. */
const MOST_GROWTH = 1.3;

/** The negative margins hide the lines at the outer edges under the frame. */
const SEGMENT: ViewStyle = {
  flexGrow: 1,
  flexShrink: 1,
  paddingVertical: 8,
  paddingHorizontal: 2,
  marginTop: -1,
  marginLeft: -1,
  borderTopWidth: 1,
  borderLeftWidth: 1,
};

const SIZES = {
  small: { text: 'label', minHeight: 48 },
  medium: { text: 'body', minHeight: 48 },
  /** With the frame, as high as a field with a `minHeight` of 56. */
  large: { text: 'heading', minHeight: 55 },
} as const;

interface SegmentsProps<Key extends string> {
  /** What the choice is about, for screen readers. */
  label: string;
  options: readonly { key: Key; label: string }[];
  value: string;
  /** Also called when the chosen segment is tapped again. */
  onChange: (key: Key) => void;
  /** The color of the chosen segment. */
  color?: ColorValue;
  /** Gives the chosen segment only a shade of the color. */
  isTinted?: boolean;
  size?: keyof typeof SIZES;
}

/** A choice among two to four short words in one frame. */
export function Segments<Key extends string>({
  label,
  options,
  value,
  onChange,
  color = colors.hvRed,
  isTinted = false,
  size = 'medium',
}: SegmentsProps<Key>) {
  const borderColor = useColor('inputBorder');
  const fill = useColor(color);
  const { text, minHeight } = SIZES[size];
  const isLarge = useWindowDimensions().fontScale > MOST_GROWTH;
  return (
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
      {options.map((option) => {
        const isChosen = option.key === value;
        return (
          <Touchable
            key={option.key}
            accessibilityRole="radio"
            aria-checked={isChosen}
            onPress={() => onChange(option.key)}
            style={[
              SEGMENT,
              { minHeight, borderColor, flexBasis: isLarge ? '45%' : 0 },
              isChosen && { backgroundColor: tint(fill, isTinted ? '30' : 'FF') },
            ]}
          >
            <Text
              size={text}
              align="center"
              weight={isChosen ? 'semiBold' : 'regular'}
              color={!isChosen ? 'textSecondary' : isTinted ? color : 'primaryContrast'}
            >
              {option.label}
            </Text>
          </Touchable>
        );
      })}
    </Row>
  );
}
