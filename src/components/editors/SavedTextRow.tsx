import { useRef, type ComponentProps } from 'react';

import { mergeTexts } from '@/lib/text/mergeTexts';
import { attempt } from '@/services/attempt';

import { EditableRow } from '../fields/EditableRow';
import { textEditor } from './pickers';
import { useTyping } from './typing';
import { usePicker } from './usePicker';

interface SavedText {
  /** Over the editor. */
  title: string;
  fieldKey: string;
  /** Under which it waits on the phone until it is saved. */
  draftKey: string;
  value?: string;
  /** Only one version can be right, as of an address: then nothing of others stands beside it. */
  isWhole?: boolean;
  multiline?: boolean;
  maxLength: number;
  /** `before` is what the text said when it was opened. False when nothing was saved, and its writer knows why. */
  save: (text: string, before: string) => Promise<unknown>;
  /** Where the failure has no words for people. */
  failureMessage?: string;
}

/** For a text that no form keeps. What it returns opens the editor, which has the text until `save` has stored it. */
export function useSavedText({
  value = '',
  save,
  failureMessage,
  title,
  fieldKey,
  isWhole,
  ...editor
}: SavedText): () => void {
  const before = useRef(value);
  const sent = useRef<string>(undefined);
  function saveOrTell(text: string) {
    // Only its answer got lost: what is corrected now takes its place.
    if (value === sent.current) before.current = value;
    const mine = isWhole ? text : mergeTexts(before.current, text, value).text;
    sent.current = mine;
    return attempt(
      () => save(mine, before.current),
      // Its writer may have gone elsewhere meanwhile.
      { failureTitle: 'Error', failureMessage, failureAdvice: `What you wrote stays in “${title}”.` },
    );
  }
  const edit = usePicker(textEditor, fieldKey, saveOrTell);
  const savedFor = useTyping(saveOrTell);
  return () => {
    before.current = value;
    edit({ title, initialValue: value, isWhole, savedFor, ...editor });
  };
}

/** Shows a text that no form keeps; a tap opens it in the text editor, where it is saved. */
export function SavedTextRow({
  label,
  placeholder,
  disabled,
  title = label,
  ...text
}: Omit<SavedText, 'title'> &
  Pick<ComponentProps<typeof EditableRow>, 'label' | 'placeholder' | 'disabled'> & { title?: string }) {
  return (
    <EditableRow
      label={label}
      placeholder={placeholder}
      disabled={disabled}
      value={text.value}
      maxPreviewLines={3}
      onPress={useSavedText({ title, ...text })}
    />
  );
}
