import type { ComponentPropsWithRef, ReactNode } from 'react';
import { View, type StyleProp, type TextStyle } from 'react-native';

import { spacing } from '../../theme/tokens';
import { Column } from '../Box';
import { Text } from '../Text';
import type { ColorValue } from '../useColor';
import { FramedTextField } from './TextField';

interface FormFieldProps extends Omit<ComponentPropsWithRef<typeof FramedTextField>, 'style'> {
  label: string;
  helperText?: string;
  helperTextColor?: ColorValue;
  disabled?: boolean;
  /** A button at the end of the input, no wider than 48. */
  accessory?: ReactNode;
  /** Of the input. */
  style?: StyleProp<TextStyle>;
}

export function FormField({
  label,
  helperText,
  helperTextColor = 'textMuted',
  disabled = false,
  accessory,
  style,
  ...input
}: FormFieldProps) {
  return (
    <Column gap="sm" style={{ marginBottom: spacing.lg }}>
      <Text size="label" weight="semiBold">
        {label}
      </Text>
      <View>
        <FramedTextField
          accessibilityLabel={label}
          accessibilityHint={helperText}
          editable={!disabled}
          style={[
            input.multiline && { minHeight: 120 },
            disabled && { opacity: 0.6 },
            accessory !== undefined && { paddingRight: 52 },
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
      {helperText && (
        <Text size="caption" color={helperTextColor}>
          {helperText}
        </Text>
      )}
    </Column>
  );
}
