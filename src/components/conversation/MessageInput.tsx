import { useState } from 'react';

import { Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { TextField } from '../fields/TextField';

import type { MessageInputProps } from './types';

export function MessageInput({ onSend, placeholder, replyTarget }: MessageInputProps) {
  const [text, setText] = useState('');
  function send() {
    onSend(text.trim(), replyTarget ? { replyToId: replyTarget.id } : {});
    setText('');
  }
  return (
    <Row gap="sm">
      <TextField multiline placeholder={placeholder} value={text} onChangeText={setText} style={{ flex: 1 }} />
      <IconButton icon="send" label="Send" disabled={!text.trim()} onPress={send} />
    </Row>
  );
}
