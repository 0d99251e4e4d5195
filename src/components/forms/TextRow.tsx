import { useNavigation } from '@react-navigation/native';
import type { KeyboardTypeOptions } from 'react-native';

import { useEditedField } from '../editors/useEditedField';
import { EditableRow } from '../fields/EditableRow';
import type { Form } from './useForm';

type TextField<Values> = {
  [Name in keyof Values]: Values[Name] extends string | null | undefined ? Name : never;
}[keyof Values] &
  string;

interface TextRowProps<Values extends object> extends Omit<
  React.ComponentProps<typeof EditableRow>,
  'value' | 'onPress'
> {
  form: Form<Values>;
  name: TextField<Values>;
  /** Over the editor; the row's own label unless told otherwise. */
  title?: string;
  editorPlaceholder?: string;
  multiline?: boolean;
  keyboardType?: KeyboardTypeOptions;
  maxLength?: number;
  /** Called after the new text has been laid into the form, for forms that save each field at once. */
  onEdited?: (value: string) => void;
}

/** A text of a form; a tap opens it in the text editor. */
export function TextRow<Values extends object>({
  form,
  name,
  title,
  editorPlaceholder,
  multiline,
  keyboardType,
  maxLength,
  onEdited,
  disabled,
  ...row
}: TextRowProps<Values>) {
  const { navigate } = useNavigation();
  const value = (form.values?.[name] ?? '') as string;
  useEditedField(name, (text) => {
    form.set(name, text as Values[TextField<Values>]);
    onEdited?.(text);
  });
  return (
    <EditableRow
      {...row}
      value={value}
      disabled={disabled || !form.values}
      onPress={() =>
        navigate('TextEditor', {
          title: title ?? row.label,
          fieldKey: name,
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
