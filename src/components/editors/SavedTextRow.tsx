import type { ComponentProps } from 'react';

import { attempt } from '@/services/attempt';
import { writeInTurn } from '@/services/unsent/lostAnswer';
import type { OwnText } from '@/services/data/sharedText';

import { EditableRow } from '../fields/EditableRow';
import { textEditor } from './pickers';
import { useTyping } from './typing';
import { useIsUnsaved, type UnsavedTextKey } from './unsavedText';
import { usePicker } from './usePicker';

interface SavedText {
  /** Over the editor. */
  title: string;
  fieldKey: string;
  draftKey: UnsavedTextKey;
  value?: string;
  /** Only one version can be right, as of an address: then nothing of others stands beside it. */
  isWhole?: boolean;
  /** What has arrived of it, where the editor doesn't begin with that. */
  stored?: string;
  multiline?: boolean;
  maxLength: number;
  /** False when nothing was saved, and its writer knows why. */
  save: (mine: OwnText) => Promise<unknown>;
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
  stored = value,
  ...editor
}: SavedText): Pick<ComponentProps<typeof EditableRow>, 'onPress' | 'error'> {
  const wholeAs = isWhole ? title : undefined;
  const saveOrTell = (text: string, mine: OwnText = { text, over: value, wholeAs }) =>
    attempt(
      // Its writer may have left while it was being sent, and correct it already.
      () => writeInTurn(draftKey, () => save(mine)),
      { failureTitle: 'Error', failureMessage, failureAdvice: `What you wrote stays in “${title}”.` },
    );
  const edit = usePicker(textEditor, fieldKey, saveOrTell);
  const savedFor = useTyping(saveOrTell);
  return {
    onPress: () => edit({ title, initialValue: value, draftKey, wholeAs, savedFor, ...editor }),
    error: useIsUnsaved(draftKey, stored) ? 'Your text is not saved yet.' : null,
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
