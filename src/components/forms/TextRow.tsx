import { TextEditorRow, type TextEditorRowProps } from '../editors/TextEditorRow';
import type { Form, TextName } from './useForm';

interface TextRowProps<Values extends object> extends Omit<
  TextEditorRowProps,
  'value' | 'fieldKey' | 'onEdited'
> {
  form: Form<Values>;
  name: TextName<Values>;
}

/** A text of a form; a tap opens it in the text editor. */
export function TextRow<Values extends object>({ form, name, disabled, ...row }: TextRowProps<Values>) {
  return (
    <TextEditorRow
      {...row}
      value={(form.values?.[name] ?? '') as string}
      fieldKey={name}
      disabled={disabled || !form.values}
      onEdited={(text) => form.set(name, text as Values[TextName<Values>])}
    />
  );
}
