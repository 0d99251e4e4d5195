import { useRef, type ComponentProps } from 'react';

import { holdsChange } from '@/lib/text/mergeTexts';
import { attempt } from '@/services/attempt';

import { EditableRow } from '../fields/EditableRow';
import { textEditor } from './pickers';
import { useTyping } from './typing';
import { useIsUnsaved, withOthers, type UnsavedTextKey } from './unsavedText';
import { usePicker } from './usePicker';

interface SavedText {
  /** Over the editor. */
  title: string;
  fieldKey: string;
  draftKey: UnsavedTextKey;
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

/**
 * For a text that no form keeps. `onPress` opens the editor, which has the text until `save` has stored it; `error` says that
 * one still waits there.
 */
export function useSavedText({
  value = '',
  save,
  failureMessage,
  title,
  fieldKey,
  draftKey,
  isWhole,
  ...editor
}: SavedText): Pick<ComponentProps<typeof EditableRow>, 'onPress' | 'error'> {
  const before = useRef(value);
  const sent = useRef<string>(undefined);
  function saveOrTell(text: string) {
    const last = sent.current;
    // Only its answer got lost: what is corrected now takes its place.
    if (last !== undefined && (value === last || holdsChange(value, before.current, last)))
      before.current = last;
    const mine = withOthers({ text, over: before.current }, value, isWhole);
    sent.current = mine;
    return attempt(
      () => save(mine, before.current),
      // Its writer may have gone elsewhere meanwhile.
      { failureTitle: 'Error', failureMessage, failureAdvice: `What you wrote stays in “${title}”.` },
    );
  }
  const edit = usePicker(textEditor, fieldKey, saveOrTell);
  const savedFor = useTyping(saveOrTell);
  return {
    onPress() {
      before.current = value;
      edit({ title, initialValue: value, draftKey, isWhole, savedFor, ...editor });
    },
    error: useIsUnsaved(draftKey, value, isWhole) ? 'Not saved yet: what you wrote.' : null,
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
      {...useSavedText({ title, ...text })}
    />
  );
}
