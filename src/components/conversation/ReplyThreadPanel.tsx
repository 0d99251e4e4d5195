import { useRef, useState } from 'react';

import { KeyboardAvoidingView, ScrollView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { postMessage } from '@/api/chat/store/post';
import type { ChatMessage } from '@/api/chat/types';
import { Spinner } from '@/components/basics/Spinner';
import { formatTime24 } from '@/lib/time/time24';
import { colors, spacing } from '@/theme/tokens';

import { useDraft } from '../forms/useDraft';
import { Column, Row } from '../basics/Box';
import { Divider } from '../basics/Divider';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { SheetModal } from '../overlays/SheetModal';
import { useWindowTop } from '../screen/useWindowTop';
import { ErrorState } from '../states/ErrorState';

import { countReplies } from './bubble/MessageExtras';
import { SendRow } from './composer/SendRow';
import { formatDateLabel } from './listItems';
import { MessageBlock } from './replies/MessageBlock';
import { ReplyItem } from './replies/ReplyItem';
import { useReplies } from './replies/useReplies';
import type { ReplyThreadPanelProps } from './types';

const SHOWN_AFTER_MS = 100;

/** One message with the replies to it. */
export function ReplyThreadPanel({ parentMessage, ...panel }: ReplyThreadPanelProps) {
  return (
    <SheetModal visible={parentMessage !== null} onRequestClose={panel.onClose}>
      {parentMessage && <OpenPanel key={parentMessage.id} parentMessage={parentMessage} {...panel} />}
    </SheetModal>
  );
}

function OpenPanel({
  parentMessage,
  threadId,
  chatUserId,
  firstName,
  isClosed = false,
  onClose,
  onReplyCountChange,
}: ReplyThreadPanelProps & { parentMessage: ChatMessage }) {
  const insets = useSafeAreaInsets();
  const { frame, measure, top } = useWindowTop();
  const list = useRef<ScrollView>(null);
  const [text, setText] = useState('');
  const { id, senderName, createdDate } = parentMessage;
  const { replies, isLoading, failed, add, refresh, isRefreshing } = useReplies(threadId, id, chatUserId);
  useDraft(`reply_${id}`, text, setText);
  const canSend = text.trim() !== '' && Boolean(chatUserId) && !isClosed;

  function send() {
    if (!canSend) return;
    const replyTo = { id, senderName, text: parentMessage.text };
    const reply = postMessage({ id: chatUserId, firstName }, { threadId, text: text.trim(), replyTo });
    add(reply);
    setText('');
    onReplyCountChange?.(id, replies.length + 1, reply.id);
    setTimeout(() => list.current?.scrollToEnd({ animated: true }), SHOWN_AFTER_MS);
  }

  return (
    <Column
      ref={frame}
      fill
      background="surface"
      onLayout={measure}
      style={{ paddingTop: insets.top, paddingBottom: insets.bottom }}
    >
      <KeyboardAvoidingView behavior="padding" keyboardVerticalOffset={top} style={{ flex: 1 }}>
        <Header count={countReplies(replies.length)} onClose={onClose} />
        <ScrollView
          ref={list}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={{ flexGrow: 1, padding: spacing.md, gap: spacing.md }}
        >
          <MessageBlock
            message={parentMessage}
            time={`${formatDateLabel(new Date(createdDate), new Date(), 'Jan 5')} at ${formatTime24(createdDate)}`}
          />
          {replies.length > 0 && <CountLine count={countReplies(replies.length)} />}
          {replies.map((reply) => (
            <ReplyItem key={reply.id} reply={reply} isOwn={reply.senderId === chatUserId} />
          ))}
          {isLoading && <Spinner label="Loading" size="large" color={colors.hvRed} />}
          {replies.length === 0 && failed && <ErrorState onRetry={refresh} retrying={isRefreshing} />}
          {replies.length === 0 && !isLoading && !failed && (
            <Text color="textMuted" align="center">
              No replies yet. Start the conversation!
            </Text>
          )}
        </ScrollView>
        {(!isClosed || text !== '') && (
          <>
            <Divider inset={0} />
            <Column pad="md">
              <SendRow
                placeholder="Reply..."
                value={text}
                onChangeText={setText}
                canSend={canSend}
                onSend={send}
              />
            </Column>
          </>
        )}
      </KeyboardAvoidingView>
    </Column>
  );
}

function Header({ count, onClose }: { count: string; onClose: () => void }) {
  return (
    <>
      <Row padX="md" padY="sm">
        <Column fill>
          <Text size="heading" weight="bold" heading={1}>
            Thread
          </Text>
          <Text size="note" color="textMuted">
            {count}
          </Text>
        </Column>
        <IconButton icon="close" label="Close" onPress={onClose} />
      </Row>
      <Divider inset={0} />
    </>
  );
}

function CountLine({ count }: { count: string }) {
  return (
    <Row gap="sm">
      <Column fill>
        <Divider inset={0} />
      </Column>
      <Text size="caption" color="textMuted">
        {count}
      </Text>
      <Column fill>
        <Divider inset={0} />
      </Column>
    </Row>
  );
}
