/*
 * Draws a picker's search field, whose text is held by the caller.
 */
import { useRef } from 'react';
import type { TextInput } from 'react-native';

import { Column } from '@/components/basics/Box';
import { SearchField } from '@/components/fields/SearchField';

interface PickerSearchProps {
  text: string;
  onChangeText: (text: string) => void;
  placeholder: string;
}

/** Above the list of a picker. Clearing it leaves the cursor in it. */
export function PickerSearch({ text, onChangeText, placeholder }: PickerSearchProps) {
  const field = useRef<TextInput>(null);
  return (
    <Column padX="md" style={{ paddingTop: 12, paddingBottom: 4 }}>
      <SearchField
        ref={field}
        placeholder={placeholder}
        value={text}
        onChangeText={(typed) => {
          onChangeText(typed);
          // Any change to an empty text comes through here, by the clear button or by deleting the
          // last letter. If the field has the focus already, asking again changes nothing.
          if (!typed) field.current?.focus();
        }}
      />
    </Column>
  );
}
