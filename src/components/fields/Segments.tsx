import { useWindowDimensions, type ViewStyle } from 'react-native';

import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';

/** Of the system's text size, for all to stand side by side. */
const MOST_GROWTH = 1.3;

/** The lines at the outer edges lie below the frame. */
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
  /** As high as a field, with the frame. */
  large: { text: 'heading', minHeight: 55 },
} as const;

interface SegmentsProps<Key extends string> {
  /** What is chosen, for screen readers. */
  label: string;
  options: readonly { key: Key; label: string }[];
  value: string;
  /** Also for the one that is chosen already. */
  onChange: (key: Key) => void;
  /** Of the chosen one. */
  color?: ColorValue;
  /** The chosen one is not filled with the colour. */
  isTinted?: boolean;
  size?: keyof typeof SIZES;
}

/** One of two to four short words that share a frame. */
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
