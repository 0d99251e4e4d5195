/*
 * Draws the reply field of a toast with its button, and follows a reply from typing through
 * sending to the closing of the toast. useNextText holds the text and the sending, and this
 * component adds whether the last delivery succeeded. From these it derives whether the button is
 * idle, busy or says “Sent ✓”.
 */
import { useEffect, useRef, useState } from 'react';
import type { TextInput } from 'react-native';

import { Spinner } from '@/components/basics/Spinner';
import { useAfterTyping } from '@/lib/state/useAfterTyping';
import type { ThemeMode } from '@/theme/AppSettings';
import { resolveToastTheme } from '@/theme/toastColors';

import { Row } from '../basics/Box';
import { TextField } from '../fields/TextField';
import { useNextText } from '../forms/useNextText';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

const CLOSES_AFTER_MS = 1200;

interface NotificationQuickReplyProps {
  colorMode: ThemeMode;
  /** Tells whether there is text in the field. */
  onWriting: (isWriting: boolean) => void;
  onSend: (text: string) => Promise<unknown>;
  onClose: () => void;
}

/** Answers a message from its toast. A reply that can't be sent comes back into the field. */
export function NotificationQuickReply({
  colorMode,
  onWriting,
  onSend,
  onClose,
}: NotificationQuickReplyProps) {
  const field = useRef<TextInput>(null);
  const { text, setText, isSending, send } = useNextText();
  const [wasSent, setSent] = useState(false);
  const look = resolveToastTheme(colorMode);
  // A delivery alone doesn't finish the matter. If “Yes” is stored while “Stage two” already
  // stands in the field, this stays false, and so the toast isn't closed over the second reply.
  const isDone = wasSent && !isSending && text === '';
  const isEmpty = text.trim() === '';
  const isIdle = isEmpty && !isSending && !isDone;

  // Typing within the delay makes isDone false, and the cleanup then cancels the closing.
  useEffect(() => {
    if (!isDone) return;
    const timer = setTimeout(onClose, CLOSES_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isDone, onClose]);

  function write(changed: string) {
    setText(changed);
    setSent(false);
    // A reply under way counts as writing even if the field has been emptied, because it may still
    // fail and come back.
    onWriting(changed !== '' || isSending);
  }

  // Reports failure as false instead of throwing, which is how send learns the outcome. Only the
  // delivered text is trimmed: “ Yes ” goes out as “Yes”, but returns to the field with its spaces
  // if it fails.
  async function deliver() {
    try {
      await onSend(text.trim());
      setSent(true);
      return true;
    } catch {
      return false;
    }
  }

  const reply = useAfterTyping(() => {
    // The cursor goes back to the field even when there is nothing to send, since a tap on the
    // button may have taken it away.
    field.current?.focus();
    if (!isEmpty) void send(deliver);
  });

  return (
    <Row padX={12} gap="sm" style={{ paddingBottom: 12 }}>
      <TextField
        ref={field}
        autoFocus
        accessibilityLabel="Reply"
        placeholder="Reply..."
        placeholderTextColor={look.subtext}
        value={text}
        onChangeText={write}
        returnKeyType="send"
        submitBehavior="submit"
        onSubmitEditing={reply}
        style={{
          flex: 1,
          minWidth: 0,
          minHeight: 44,
          paddingHorizontal: 14,
          borderRadius: 22,
          borderWidth: 1,
          borderColor: look.border,
          backgroundColor: look.badgeBg,
          color: look.text,
        }}
      />
      <Touchable
        accessibilityLabel={isDone ? 'Sent' : 'Send'}
        aria-busy={isSending}
        // The second of two quick taps must not take the cursor out of the field.
        disabled={isIdle}
        onPress={reply}
        style={{
          minWidth: 72,
          alignItems: 'center',
          paddingHorizontal: 14,
          borderRadius: 22,
          backgroundColor: look.buttonBg,
          opacity: isIdle ? 0.5 : 1,
        }}
      >
        {isSending ? (
          <Spinner color={look.buttonText} />
        ) : (
          <Text size="label" weight="semiBold" style={{ color: look.buttonText }}>
            {isDone ? 'Sent ✓' : 'Send'}
          </Text>
        )}
      </Touchable>
    </Row>
  );
}
