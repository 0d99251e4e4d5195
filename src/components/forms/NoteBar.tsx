import { useRef, useState } from 'react';
import type { TextInput } from 'react-native';

import { Spinner } from '@/components/basics/Spinner';
import { colors } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { FramedTextField } from '../fields/TextField';
import { endLine } from './endLine';
import { useSave } from './useSave';

interface NoteBarProps {
  placeholder: string;
  /** The name of the send button for screen readers. */
  sendLabel: string;
  /** The key under which the phone keeps a note until it is sent. */
  draftKey: string;
  /**
   * Stores the note. A try that is repeated after a lost answer has the same id. This must throw if the note wasn't stored,
   * so that the text stays in the field.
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
  const [text, setText] = useState('');
  const field = useRef<TextInput>(null);
  const { save, isSending } = useSave(
    async (id) => {
      await onSend(text.trim(), id);
      setText('');
    },
    { entry: [text, setText], hasChanges: false, draftKey, isNew: true, failureTitle },
  );
  const canSend = text.trim() !== '' && !isSending && !disabled;

  function send() {
    if (!canSend) return;
    endLine(field.current);
    void save();
  }

  return (
    <Row gap="sm">
      <FramedTextField
        ref={field}
        accessibilityLabel={placeholder}
        placeholder={placeholder}
        value={text}
        editable={!isSending}
        onChangeText={setText}
        multiline={multiline}
        {...(!multiline && {
          onSubmitEditing: send,
          submitBehavior: 'submit',
          blurOnSubmit: false,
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
          onPress={send}
        />
      )}
    </Row>
  );
}
