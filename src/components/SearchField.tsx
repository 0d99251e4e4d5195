/*
 * Frames a bare text field with a search icon and, while there is text, a button that clears it.
 * The caller owns the text: typing and clearing both go through onChangeText, and clearing passes
 * an empty string.
 */
import type { TextInputProps } from 'react-native';

import { Row } from './Box';
import { Icon } from './Icon';
import { IconButton } from './IconButton';
import { TextField } from './TextField';
import { useColor } from './useColor';

interface SearchFieldProps extends Omit<TextInputProps, 'value' | 'onChangeText' | 'style'> {
  value: string;
  onChangeText: (text: string) => void;
}

export function SearchField({ value, onChangeText, placeholder = 'Search', ...input }: SearchFieldProps) {
  // The caller's other props are spread last, so they replace defaults such as returnKeyType. The
  // placeholder also serves as the accessibility label unless one is given.
  return (
    <Row background="inputBackground" border="inputBorder" radius="md" style={{ paddingLeft: 14 }}>
      <Icon name="search" color="iconSecondary" />
      <TextField
        accessibilityLabel={placeholder}
        autoCapitalize="none"
        autoCorrect={false}
        inputMode="search"
        returnKeyType="search"
        placeholder={placeholder}
        placeholderTextColor={useColor('textQuiet')}
        value={value}
        onChangeText={onChangeText}
        style={{ flex: 1, minWidth: 0, minHeight: 48, paddingHorizontal: 10, outlineWidth: 0 }}
        {...input}
      />
      {value ? (
        <IconButton
          icon="close-circle"
          label="Clear search"
          color="iconSecondary"
          onPress={() => onChangeText('')}
        />
      ) : null}
    </Row>
  );
}
