import { useRef, type ComponentProps } from 'react';
import type { KeyboardTypeOptions } from 'react-native';

import { mergeTexts } from '@/lib/text/mergeTexts';

import { EditableRow } from '../fields/EditableRow';
import { textEditor } from './pickers';
import { useTyping } from './typing';
import { usePicker } from './usePicker';

export interface TextEditorRowProps extends Omit<ComponentProps<typeof EditableRow>, 'value' | 'onPress'> {
  value: string;
  fieldKey: string;
  /** `before` is what the text said when it was opened. */
  onEdited: (value: string, before: string) => unknown;
  /** `onEdited` saves the text and answers whether it has. Until then the editor stays open with it. */
  untilSaved?: boolean;
  /**
   * Names the record, where no form keeps what was edited. What is being typed then waits on the phone under this name, and
   * what others write there meanwhile stays beside it. A form hears each letter of a longer text at once, and has it in its
   * own draft.
   */
  draftKey?: string;
  /** Only one version can be right, as of an address: then nothing of others stands beside it. */
  isWhole?: boolean;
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
  untilSaved,
  draftKey,
  isWhole,
  title,
  editorPlaceholder,
  multiline = true,
  keyboardType,
  maxLength,
  ...row
}: TextEditorRowProps) {
  const before = useRef(value);
  const take = (text: string) =>
    onEdited(draftKey && !isWhole ? mergeTexts(before.current, text, value).text : text, before.current);
  const edit = usePicker(textEditor, fieldKey, take);
  const typedFor = useTyping(multiline && !draftKey ? (text) => onEdited(text, before.current) : undefined);
  const savedFor = useTyping(untilSaved ? take : undefined);
  return (
    <EditableRow
      {...row}
      value={value}
      onPress={() => {
        before.current = value;
        edit({
          title: title ?? row.label,
          initialValue: value,
          draftKey: draftKey && `${fieldKey} of ${draftKey}`,
          isWhole,
          typedFor,
          savedFor,
          placeholder: editorPlaceholder,
          multiline,
          keyboardType,
          maxLength,
        });
      }}
    />
  );
}
