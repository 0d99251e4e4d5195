import type { ComponentProps } from 'react';
import type { KeyboardTypeOptions } from 'react-native';

import { EditableRow } from '../fields/EditableRow';
import { textEditor } from './pickers';
import { usePicker } from './usePicker';

export interface TextEditorRowProps extends Omit<ComponentProps<typeof EditableRow>, 'value' | 'onPress'> {
  value: string;
  fieldKey: string;
  onEdited: (value: string) => void;
  /** Names the record. What is being typed for it then outlives the end of the app. */
  draftKey?: string;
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
  draftKey,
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
          draftKey: draftKey && `${fieldKey} of ${draftKey}`,
          placeholder: editorPlaceholder,
          multiline,
          keyboardType,
          maxLength,
        })
      }
    />
  );
}
