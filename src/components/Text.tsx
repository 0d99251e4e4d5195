import { Text as PlainText, type TextProps as PlainTextProps } from 'react-native';

import { fontFamily } from '../theme/tokens';
import { lineHeight, textSizes, type TextSize } from '../theme/typography';
import { useColor, type ColorValue } from './useColor';

export interface TextProps extends PlainTextProps {
  size?: TextSize;
  weight?: keyof typeof fontFamily;
  color?: ColorValue;
  align?: 'left' | 'center' | 'right';
  /** Shown in capitals; screen readers still hear a word. */
  capitals?: boolean;
}

/** Every text of the app. It grows with the system's text size. */
export function Text({
  size = 'body',
  weight = 'regular',
  color = 'textPrimary',
  align,
  capitals,
  style,
  ...rest
}: TextProps) {
  const fontSize = textSizes[size];
  const look = {
    color: useColor(color),
    fontFamily: fontFamily[weight],
    fontSize,
    lineHeight: lineHeight(fontSize),
    textAlign: align,
  };
  return (
    <PlainText
      style={[look, capitals && { textTransform: 'uppercase', letterSpacing: 0.5 }, style]}
      {...rest}
    />
  );
}
