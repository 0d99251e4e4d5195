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
  /** Of the send button. */
  sendLabel: string;
  /** What isn't sent yet stays on the phone under this name. */
  draftKey: string;
  /** The id stays the same when the same text is tried again. Throws when it isn't stored; the text then stays. */
  onSend: (text: string, id: string) => Promise<void>;
  /** Of the alert. */
  failureTitle?: string;
  disabled?: boolean;
  /** The return key begins another line, and doesn't send. */
  multiline?: boolean;
}

/** One line for a log, with its send button. */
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
