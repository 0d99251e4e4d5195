import { Dimensions, Text as PlainText, type TextProps as PlainTextProps } from 'react-native';

import { fontFamily } from '@/theme/tokens';
import { lineHeight, textSizes, type TextSize } from '@/theme/typography';

import { useInk, type ColorValue } from './useColor';
import { isLarge } from './useTextRoom';

export interface TextProps extends PlainTextProps {
  size?: TextSize;
  weight?: keyof typeof fontFamily;
  color?: ColorValue;
  align?: 'left' | 'center' | 'right';
  /** Shown in capitals; screen readers still hear a word. */
  capitals?: boolean;
  /** Screen readers jump to it: 1 for the title of a screen or dialog, 2 for that of a part. */
  heading?: 1 | 2;
  /** Takes the room that is left beside it. */
  fill?: boolean;
  /** Wraps where there is too little room beside it. */
  shrink?: boolean;
  /** The most lines at the usual text size. Large text may take more, or too little of a name would be left. */
  numberOfLines?: number;
}

/** A text in the app's own look. By default it grows with the system's text size. */
export function Text({
  size = 'body',
  weight = 'regular',
  color = 'textPrimary',
  align,
  capitals,
  heading,
  fill,
  shrink,
  numberOfLines,
  style,
  ...rest
}: TextProps) {
  const fontSize = textSizes[size];
  const look = {
    color: useInk(color, 'text'),
    fontFamily: fontFamily[weight],
    fontSize,
    lineHeight: lineHeight(fontSize),
    textAlign: align,
  };
  const { fontScale, width } = Dimensions.get('window');
  const growth = Math.min(fontScale, rest.maxFontSizeMultiplier ?? Infinity);
  return (
    <PlainText
      numberOfLines={
        numberOfLines && isLarge(growth) ? linesFor(numberOfLines, growth, width) : numberOfLines
      }
      accessibilityRole={heading && 'header'}
      aria-level={heading}
      // On phones, a text has this property in place of `aria-live`.
      accessibilityLiveRegion={rest['aria-live'] === 'off' ? 'none' : rest['aria-live']}
      style={[
        look,
        capitals && { textTransform: 'uppercase', letterSpacing: 0.5 },
        // As on phones: otherwise a browser lets a long word run out of its row.
        fill && { flex: 1, minWidth: 0 },
        shrink && { flexShrink: 1, minWidth: 0 },
        style,
      ]}
      {...rest}
    />
  );
}

/** The window width for which screens choose their `numberOfLines`. */
const USUAL_WIDTH = 390;

const linesFor = (lines: number, growth: number, width: number) =>
  Math.ceil(lines * Math.max(2, (growth * USUAL_WIDTH) / width));
