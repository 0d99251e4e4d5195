import { useState } from 'react';
import { useWindowDimensions } from 'react-native';

import { whileSeen } from '@/lib/whileSeen';
import { lineHeight, textSizes, type TextSize } from '@/theme/typography';

import { Text, type TextProps } from './Text';
import { useIsTextLarge } from './useTextRoom';

interface WholeWordsProps extends Omit<TextProps, 'children' | 'onLayout'> {
  children: string;
  /**
   * The smallest size to which the text may shrink, whatever text size is set on the phone. By default the text doesn't
   * shrink below `size`.
   */
  least?: TextSize;
  /** Cuts the text off after one line, unless the text is large: then too little of it would be left. */
  oneLine?: boolean;
}

/** The widths of letters in the boldest font, in proportion to the text size. All other letters count as 0.65. */
const LETTER_WIDTHS: [RegExp, number][] = [
  [/[ijlI.,:'!]/, 0.3],
  [/[frt]/, 0.42],
  [/[mwM]/, 0.94],
  [/W/, 1.05],
  [/\p{Lu}/u, 0.78],
];

const widthOf = (word: string) =>
  [...word].reduce(
    (sum, letter) => sum + (LETTER_WIDTHS.find(([letters]) => letters.test(letter))?.[1] ?? 0.65),
    0,
  );

/**
 * A text that shrinks until its longest word fits on one line, as it may not with large text on a narrow phone. It must take
 * all the room that there is, since it measures itself.
 */
export function WholeWords({
  size = 'body',
  least = size,
  oneLine,
  children,
  style,
  ...rest
}: WholeWordsProps) {
  const isLarge = useIsTextLarge();
  const growth = Math.min(useWindowDimensions().fontScale, rest.maxFontSizeMultiplier ?? Infinity);
  const full = textSizes[size];
  const [fontSize, setFontSize] = useState<number>(full);

  function fit(room: number) {
    const words = (rest.capitals ? children.toUpperCase() : children).match(/[^\s-]+-?/g) ?? [];
    const fitting = words
      .map((word) => room / widthOf(word))
      // A word that is too long even at the least size is broken, so it doesn't count.
      .filter((shown) => shown >= textSizes[least]);
    setFontSize(Math.min(full, ...fitting.map((shown) => shown / growth)));
  }

  return (
    <Text
      // A new text is measured again.
      key={children}
      size={size}
      numberOfLines={oneLine && !isLarge ? 1 : undefined}
      onLayout={whileSeen(({ width }) => fit(width))}
      style={[{ fontSize, lineHeight: lineHeight(fontSize) }, style]}
      {...rest}
    >
      {children}
    </Text>
  );
}
