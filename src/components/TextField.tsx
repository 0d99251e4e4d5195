/*
 * Wraps the platform's text input with the theme's font and colours.
 */
import type { ComponentPropsWithRef } from 'react';
import { TextInput } from 'react-native';

import { fontFamily } from '../theme/tokens';
import { textSizes } from '../theme/typography';
import { useColor } from './useColor';

/** The bare input in the theme's colours, for whatever puts a frame around it. */
export function TextField({ style, ...rest }: ComponentPropsWithRef<typeof TextInput>) {
  const color = useColor('textPrimary');
  const muted = useColor('textMuted');
  const primary = useColor('primary');
  // The caller's style and props come last and win: SearchField replaces the placeholder's colour
  // this way and hides the outline with an outlineWidth of 0.
  return (
    <TextInput
      placeholderTextColor={muted}
      selectionColor={primary}
      style={[
        { color, fontFamily: fontFamily.regular, fontSize: textSizes.body, outlineColor: primary },
        style,
      ]}
      {...rest}
    />
  );
}
