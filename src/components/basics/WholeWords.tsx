import { useState } from 'react';
import { useWindowDimensions } from 'react-native';

import { whileSeen } from '@/lib/whileSeen';
import { lineHeight, textSizes, type TextSize } from '@/theme/typography';

import { Text, type TextProps } from './Text';
import { useOneLine } from './useOneLine';

interface WholeWordsProps extends Omit<TextProps, 'children' | 'onLayout'> {
  children: string;
  /** As it shows, however large text is. Its own size unless told otherwise. */
  least?: TextSize;
  /** Cut off after one line, unless text is large: then too little would be left. */
  oneLine?: boolean;
}

/** Of a letter, in proportion to the text's size: rather too wide than too narrow. */
const LETTER_WIDTH = 0.63;
const CAPITAL_WIDTH = 0.75;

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
  const isLarge = useOneLine() > 1;
  const growth = Math.min(useWindowDimensions().fontScale, rest.maxFontSizeMultiplier ?? Infinity);
  const full = textSizes[size];
  const letterWidth = rest.capitals ? CAPITAL_WIDTH : LETTER_WIDTH;
  const [fontSize, setFontSize] = useState<number>(full);

  function fit(room: number) {
    const fitting = (children.match(/[^\s-]+-?/g) ?? [])
      .map(({ length }) => room / (length * letterWidth))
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
