import { useState } from 'react';
import { useWindowDimensions } from 'react-native';

import { whileSeen } from '@/lib/whileSeen';
import { lineHeight, textSizes, type TextSize } from '@/theme/typography';

import { Text, type TextProps } from './Text';
import { useIsTextLarge } from './useTextRoom';

interface WholeWordsProps extends Omit<TextProps, 'children' | 'onLayout'> {
  children: string;
  /** As it shows, however large text is. Its own size unless told otherwise. */
  least?: TextSize;
  /** Cut off after one line, unless text is large: then too little would be left. */
  oneLine?: boolean;
}

/** Of letters, in proportion to the text's size: those of the boldest text. */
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
 * A title or a name that is only as large as its longest word can be without a break, as large text on a narrow phone
 * may not be. It must take all the room that it has.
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
      // What is too long at any size breaks anyway.
      .filter((shown) => shown >= textSizes[least]);
    setFontSize(Math.min(full, ...fitting.map((shown) => shown / growth)));
  }

  return (
    <Text
      // Other words are measured anew.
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
