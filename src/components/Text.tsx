import { Text as PlainText, type TextProps as PlainTextProps } from 'react-native';

import { fontFamily } from '../theme/tokens';
import { textSizes, type TextSize } from '../theme/typography';
import { useColor, type ColorValue } from './useColor';

export interface TextProps extends PlainTextProps {
  size?: TextSize;
  weight?: keyof typeof fontFamily;
  color?: ColorValue;
  align?: 'left' | 'center' | 'right';
}

/** Every text of the app. It grows with the system's text size. */
export function Text({
  size = 'body',
  weight = 'regular',
  color = 'textPrimary',
  align,
  style,
  ...rest
}: TextProps) {
  const ink = useColor(color);
  const fontSize = textSizes[size];
  return (
    <PlainText
      style={[{ color: ink, fontFamily: fontFamily[weight], fontSize, textAlign: align }, style]}
      {...rest}
    />
  );
}
