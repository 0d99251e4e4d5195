import type { ComponentProps } from 'react';
import type { KeyboardTypeOptions } from 'react-native';

import { EditableRow } from '../fields/EditableRow';
import { textEditor } from './pickers';
import { usePicker } from './usePicker';

export interface TextEditorRowProps extends Omit<ComponentProps<typeof EditableRow>, 'value' | 'onPress'> {
  value: string;
  fieldKey: string;
  onEdited: (value: string) => void;
  /** Over the editor; the row's own label unless told otherwise. */
  title?: string;
  editorPlaceholder?: string;
  multiline?: boolean;
  keyboardType?: KeyboardTypeOptions;
  maxLength?: number;
}

/** Shows a text; a tap opens it in the text editor. */
export function TextEditorRow({
  value,
  fieldKey,
  onEdited,
  title,
  editorPlaceholder,
  multiline,
  keyboardType,
  maxLength,
  ...row
}: TextEditorRowProps) {
  const edit = usePicker(textEditor, fieldKey, onEdited);
  return (
    <EditableRow
      {...row}
      value={value}
      onPress={() =>
        edit({
          title: title ?? row.label,
          initialValue: value,
          placeholder: editorPlaceholder,
          multiline,
          keyboardType,
          maxLength,
        })
      }
    />
  );
}
