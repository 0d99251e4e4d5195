import { useRef } from 'react';
import type { TextInput } from 'react-native';

import { Spinner } from '@/components/basics/Spinner';
import { useAfterTyping } from '@/lib/state/useAfterTyping';
import { colors } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { FramedTextField } from '../fields/TextField';
import { endLine } from './endLine';
import { useNextText } from './useNextText';
import { useSave } from './useSave';

interface NoteBarProps {
  placeholder: string;
  /** The name of the send button for screen readers. */
  sendLabel: string;
  /** The key under which the phone keeps a note until it is sent. */
  draftKey: string;
  /**
   * Stores the note. A try that is repeated after a lost answer has the same id. This must throw if the note wasn't stored,
   * so that the text comes back into the field.
   */
  onSend: (text: string, id: string) => Promise<void>;
  /** The title of the alert when the note can't be sent. */
  failureTitle?: string;
  disabled?: boolean;
  /** The return key begins another line, and doesn't send. */
  multiline?: boolean;
}

/** A field for a note, with its send button. */
export function NoteBar({
  placeholder,
  sendLabel,
  draftKey,
  onSend,
  failureTitle,
  disabled = false,
  multiline = false,
}: NoteBarProps) {
  const field = useRef<TextInput>(null);
  const { text, setText, isSending, both, send } = useNextText();
  const { save } = useSave((id) => onSend(both.trim(), id), {
    entry: [both, setText],
    hasChanges: false,
    draftKey,
    isNew: true,
    failureTitle,
  });
  const canSend = text.trim() !== '' && !disabled;
  const sendNote = useAfterTyping(() => {
    if (!canSend) return;
    endLine(field.current);
    void send(save);
  });

  return (
    <Row gap="sm">
      <FramedTextField
        ref={field}
        accessibilityLabel={placeholder}
        placeholder={placeholder}
        value={text}
        onChangeText={setText}
        multiline={multiline}
        {...(!multiline && {
          onSubmitEditing: sendNote,
          submitBehavior: 'submit',
          returnKeyType: 'send',
        })}
        style={{ flex: 1, minWidth: 0, maxHeight: 120 }}
      />
      {isSending ? (
        <Spinner style={{ width: 48, height: 48 }} />
      ) : (
        <IconButton
          icon="send"
          label={sendLabel}
          color={colors.white}
          background={colors.hvRed}
          disabled={!canSend}
          onPress={sendNote}
        />
      )}
    </Row>
  );
}
