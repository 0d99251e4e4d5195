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
  /** The title of the editor. */
  title: string;
  fieldKey: string;
  draftKey: UnsavedTextKey;
  value?: string;
  /** Only one version can be right, as with an address. Then the text isn't merged with what others have written. */
  isWhole?: boolean;
  /** The text as the server has it, where the editor begins with another one. */
  stored?: string;
  multiline?: boolean;
  maxLength: number;
  /** Saves the text. False if it wasn't saved and the user knows why. */
  save: (mine: OwnText) => Promise<unknown>;
  /** Shown when saving fails and the error has no message for people. */
  failureMessage?: string;
}

/**
 * For a text that is saved by itself and not with a form. `onPress` opens the editor, which keeps the text until `save` has
 * stored it. `error` says that an unsaved text still waits in the editor.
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
      // The user may leave while the text is being sent, and correct it at once. The correction is then sent after it.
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
