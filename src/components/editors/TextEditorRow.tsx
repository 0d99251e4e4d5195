import type { ComponentProps } from 'react';
import type { KeyboardTypeOptions } from 'react-native';

import { EditableRow } from '../fields/EditableRow';
import { textEditor } from './pickers';
import { useTyping } from './typing';
import { usePicker } from './usePicker';

export interface TextEditorRowProps extends Omit<ComponentProps<typeof EditableRow>, 'value' | 'onPress'> {
  value: string;
  fieldKey: string;
  /**
   * For a text of several lines, this is called with every letter that is typed, so that the form's draft has it at once.
   */
  onEdited: (value: string) => void;
  /** The title of the editor, unless it is the row's label. */
  title?: string;
  editorPlaceholder?: string;
  multiline?: boolean;
  keyboardType?: KeyboardTypeOptions;
  /** False for words that a keyboard doesn't know, such as the names of medicines. */
  autoCorrect?: boolean;
  maxLength?: number;
}

/** Shows a text of a form; a tap opens it in the text editor. `SavedTextRow` is for one that no form keeps. */
export function TextEditorRow({
  value,
  fieldKey,
  onEdited,
  title,
  editorPlaceholder,
  multiline = true,
  keyboardType,
  autoCorrect,
  maxLength,
  ...row
}: TextEditorRowProps) {
  const edit = usePicker(textEditor, fieldKey, onEdited);
  const typedFor = useTyping(multiline ? onEdited : undefined);
  return (
    <EditableRow
      {...row}
      value={value}
      onPress={() =>
        edit({
          title: title ?? row.label,
          initialValue: value,
          typedFor,
          placeholder: editorPlaceholder,
          multiline,
          keyboardType,
          autoCorrect,
          maxLength,
        })
      }
    />
  );
}
