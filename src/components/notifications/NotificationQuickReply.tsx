import { useEffect, useState } from 'react';

import { Spinner } from '@/components/basics/Spinner';
import type { ThemeMode } from '@/theme/AppSettings';
import { resolveToastTheme } from '@/theme/toastColors';

import { Row } from '../basics/Box';
import { TextField } from '../fields/TextField';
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

/** Answers a message from its toast. A reply that can't be sent stays in the field. */
export function NotificationQuickReply({
  colorMode,
  onWriting,
  onSend,
  onClose,
}: NotificationQuickReplyProps) {
  const [text, setText] = useState('');
  const [state, setState] = useState<'writing' | 'sending' | 'sent'>('writing');
  const look = resolveToastTheme(colorMode);
  const canSend = state === 'writing' && text.trim() !== '';

  useEffect(() => {
    if (state !== 'sent') return;
    const timer = setTimeout(onClose, CLOSES_AFTER_MS);
    return () => clearTimeout(timer);
  }, [state, onClose]);

  function write(changed: string) {
    setText(changed);
    onWriting(changed !== '');
  }

  async function send() {
    if (!canSend) return;
    setState('sending');
    try {
      await onSend(text.trim());
      setText('');
      setState('sent');
    } catch {
      setState('writing');
    }
  }

  return (
    <Row padX={12} gap="sm" style={{ paddingBottom: 12 }}>
      <TextField
        autoFocus
        accessibilityLabel="Reply"
        placeholder="Reply..."
        placeholderTextColor={look.subtext}
        value={text}
        onChangeText={write}
        editable={state === 'writing'}
        returnKeyType="send"
        submitBehavior="submit"
        onSubmitEditing={send}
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
        accessibilityLabel={state === 'sent' ? 'Sent' : 'Send'}
        aria-busy={state === 'sending'}
        disabled={!canSend}
        onPress={send}
        style={{
          minWidth: 72,
          alignItems: 'center',
          paddingHorizontal: 14,
          borderRadius: 22,
          backgroundColor: look.buttonBg,
          opacity: canSend || state !== 'writing' ? 1 : 0.5,
        }}
      >
        {state === 'sending' ? (
          <Spinner color={look.buttonText} />
        ) : (
          <Text size="label" weight="semiBold" style={{ color: look.buttonText }}>
            {state === 'sent' ? 'Sent ✓' : 'Send'}
          </Text>
        )}
      </Touchable>
    </Row>
  );
}
