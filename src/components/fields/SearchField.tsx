import { useDeferredValue, useImperativeHandle, useRef, type ComponentPropsWithRef } from 'react';
import { type TextInput } from 'react-native';

import { Spinner } from '@/components/basics/Spinner';

import { Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { IconButton } from '../basics/IconButton';
import { useColor } from '../basics/useColor';
import { TextField, useFocus } from './TextField';

interface SearchFieldProps extends Omit<
  ComponentPropsWithRef<typeof TextInput>,
  'value' | 'onChangeText' | 'style'
> {
  value: string;
  onChangeText: (text: string) => void;
  /** The search is still under way. */
  busy?: boolean;
}

/** A field for a search text. After it is cleared, the user can go on typing. */
export function SearchField({
  value,
  onChangeText,
  busy = false,
  placeholder = 'Search',
  ref,
  ...input
}: SearchFieldProps) {
  const field = useRef<TextInput>(null);
  useImperativeHandle(ref, () => field.current!);
  const { isFocused, ...focus } = useFocus(input);
  // The search result is drawn before the clear button, so that typing stays fast.
  const isEmpty = useDeferredValue(!value);
  return (
    <Row
      background="inputBackground"
      border={isFocused ? 'textPrimary' : 'inputBorder'}
      radius="md"
      style={{ paddingLeft: 14 }}
    >
      <Icon name="search" color="iconSecondary" />
      <TextField
        ref={field}
        accessibilityLabel={placeholder}
        autoCapitalize="none"
        autoCorrect={false}
        inputMode="search"
        returnKeyType="search"
        placeholder={placeholder}
        placeholderTextColor={useColor('textQuiet')}
        value={value}
        onChangeText={onChangeText}
        {...input}
        {...focus}
        // The frame shows the focus.
        style={{
          flex: 1,
          minWidth: 0,
          minHeight: 48,
          paddingHorizontal: 10,
          outlineStyle: 'solid',
          outlineWidth: 0,
        }}
      />
      {busy ? (
        <Spinner color="iconSecondary" style={{ width: 48 }} />
      ) : isEmpty ? null : (
        <IconButton
          icon="close-circle"
          label="Clear search"
          color="iconSecondary"
          onPress={() => {
            onChangeText('');
            field.current?.focus();
          }}
        />
      )}
    </Row>
  );
}
