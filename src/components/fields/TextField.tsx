import { useState, type ComponentPropsWithRef } from 'react';
import { TextInput } from 'react-native';

import { fontFamily, radii, spacing } from '@/theme/tokens';
import { textSizes } from '@/theme/typography';

import { useColor } from '../basics/useColor';

type TextFieldProps = ComponentPropsWithRef<typeof TextInput>;

/**
 * For fields that don't say what they hold. Otherwise users' own names and addresses get into them. Chrome fills in fields with
 * "off", too, but none with a word that it doesn't know.
 */
const FILLED_IN_BY_NOBODY = (globalThis.document ? 'none' : 'off') as 'off';

/** The bare input in the theme's colors, for whatever puts a frame around it. */
export function TextField({ style, maxLength, ...rest }: TextFieldProps) {
  const color = useColor('textPrimary');
  const quiet = useColor('textQuiet');
  const primary = useColor('primary');
  return (
    <TextInput
      autoComplete={FILLED_IN_BY_NOBODY}
      placeholderTextColor={quiet}
      selectionColor={primary}
      style={[
        { color, fontFamily: fontFamily.regular, fontSize: textSizes.body, outlineColor: color },
        style,
      ]}
      // Android also cuts the text that the app puts into the field.
      maxLength={maxLength && Math.max(maxLength, rest.value?.length ?? 0)}
      // Browsers know only this older way to keep the cursor in the field.
      blurOnSubmit={rest.submitBehavior === 'submit' ? false : undefined}
      {...rest}
    />
  );
}

/** The input as it stands in a form. */
export function FramedTextField({ style, ...rest }: TextFieldProps) {
  const { isFocused, ...focus } = useFocus(rest);
  const backgroundColor = useColor('inputBackground');
  // A field that is typed in gets no red border, which would look like an error.
  const borderColor = useColor(isFocused ? 'textPrimary' : 'inputBorder');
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
      {...focus}
    />
  );
}

/** Whether the input with these properties is being typed in. */
export function useFocus({ onFocus, onBlur }: Pick<TextFieldProps, 'onFocus' | 'onBlur'>) {
  const [isFocused, setFocused] = useState(false);
  return {
    isFocused,
    onFocus: ((event) => {
      setFocused(true);
      onFocus?.(event);
    }) satisfies TextFieldProps['onFocus'],
    onBlur: ((event) => {
      setFocused(false);
      onBlur?.(event);
    }) satisfies TextFieldProps['onBlur'],
  };
}
