import type { ComponentPropsWithRef } from 'react';
import { TextInput } from 'react-native';

import { fontFamily, radii, spacing } from '@/theme/tokens';
import { textSizes } from '@/theme/typography';

import { useColor } from '../basics/useColor';

type TextFieldProps = ComponentPropsWithRef<typeof TextInput>;

/** The bare input in the theme's colours, for whatever puts a frame around it. */
export function TextField({ style, ...rest }: TextFieldProps) {
  const color = useColor('textPrimary');
  const quiet = useColor('textQuiet');
  const primary = useColor('primary');
  return (
    <TextInput
      placeholderTextColor={quiet}
      selectionColor={primary}
      style={[
        { color, fontFamily: fontFamily.regular, fontSize: textSizes.body, outlineColor: primary },
        style,
      ]}
      {...rest}
    />
  );
}

/** The input as it stands in a form. */
export function FramedTextField({ style, ...rest }: TextFieldProps) {
  const backgroundColor = useColor('inputBackground');
  const borderColor = useColor('inputBorder');
  return (
    <TextField
      style={[
        {
          minHeight: 48,
          paddingHorizontal: spacing.md,
          paddingVertical: 12,
          borderWidth: 1,
          borderRadius: radii.sm,
          backgroundColor,
          borderColor,
          textAlignVertical: rest.multiline ? 'top' : 'center',
        },
        style,
      ]}
      {...rest}
    />
  );
}
