import type { ComponentPropsWithRef, ReactNode } from 'react';
import { View, type StyleProp, type TextStyle } from 'react-native';

import { useColor } from '../basics/useColor';
import { FieldFrame, type FieldFrameProps } from './FieldFrame';
import { FramedTextField } from './TextField';

interface FormFieldProps
  extends Omit<ComponentPropsWithRef<typeof FramedTextField>, 'style'>, Omit<FieldFrameProps, 'children'> {
  disabled?: boolean;
  /** A button at the end of the input, no wider than 48. */
  accessory?: ReactNode;
  /** The style of the input itself. */
  style?: StyleProp<TextStyle>;
}

export function FormField({
  label,
  hidesLabel,
  optionalLabel,
  helperText,
  helperTextColor,
  error,
  disabled = false,
  accessory,
  style,
  ...input
}: FormFieldProps) {
  const borderColor = useColor('destructive');
  return (
    <FieldFrame {...{ label, hidesLabel, optionalLabel, helperText, helperTextColor, error }}>
      <View>
        <FramedTextField
          accessibilityLabel={label}
          accessibilityHint={error ?? helperText}
          aria-invalid={Boolean(error)}
          editable={!disabled}
          style={[
            input.multiline && { minHeight: 120 },
            disabled && { opacity: 0.6 },
            accessory !== undefined && { paddingRight: 52 },
            error && { borderWidth: 2, borderColor },
            style,
          ]}
          {...input}
        />
        {accessory && (
          <View style={{ position: 'absolute', right: 0, top: 0, bottom: 0, justifyContent: 'center' }}>
            {accessory}
          </View>
        )}
      </View>
    </FieldFrame>
  );
}
