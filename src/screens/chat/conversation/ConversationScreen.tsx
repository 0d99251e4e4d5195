import { useCallback, useEffect, useMemo, useState } from 'react';

import { attachmentSource } from '@/api/chat/attachments';
import { shownThreads, unreadMessages } from '@/api/chat/threadLists';
import type { ChatMessage } from '@/api/chat/types';
import { Column } from '@/components/basics/Box';
import { Spinner } from '@/components/basics/Spinner';
import { TextButton } from '@/components/basics/TextButton';
import { CareTeamBanner } from '@/components/conversation/CareTeamBanner';
import { ConversationHeader } from '@/components/conversation/ConversationHeader';
import { ConversationIntro } from '@/components/conversation/ConversationIntro';
import { LeftDraft } from '@/components/conversation/LeftDraft';
import { MessageActions } from '@/components/conversation/MessageActions';
import { MessageBubble } from '@/components/conversation/MessageBubble';
import { MessageInput } from '@/components/conversation/MessageInput';
import { MessageList, type MessageItem } from '@/components/conversation/MessageList';
import { peerOf } from '@/components/conversation/people';
import { ReplyThreadPanel } from '@/components/conversation/ReplyThreadPanel';
import { saveAttachedPicture } from '@/components/conversation/saveAttachedPicture';
import type { MessageSendOptions, ReplyTarget } from '@/components/conversation/types';
import { UnsentChoices } from '@/components/conversation/UnsentChoices';
import { VideoPlayerModal } from '@/components/conversation/VideoPlayerModal';
import { useSilencedToasts } from '@/components/notifications/useSilencedToasts';
import { PictureViewer } from '@/components/pictures/PictureViewer';
import { Screen } from '@/components/screen/Screen';
import { LoadingState } from '@/components/states/LoadingState';
import { useChat } from '@/contexts/chat/ChatProvider';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useThreadMessages } from '@/contexts/chat/useThreadMessages';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { canDownloadImages } from '@/services/pictures/saveImage';

import type { ChatRoutes } from '../routes';

import { NotificationPicker } from './NotificationPicker';
import { ChatNotice } from './ChatNotice';
import { useMessageActions } from './useMessageActions';
import { useParentMessage } from './useParentMessage';
import { useThreadDetail } from './useThreadDetail';

const MENTIONS_CHANNEL_FROM = 3;
const SETTINGS_FROM = 6;

const CLOSED = {
  archived: {
    icon: 'archive-outline',
    title: 'This group is archived',
    message: 'Nobody can write here until it is unarchived.',
  },
  left: {
    icon: 'exit-outline',
    title: "You're no longer in this group",
    message: "You won't see new messages here and can't send any.",
  },
  discharged: {
    icon: 'lock-closed-outline',
    title: 'This chart has been discharged',
    message: 'Chat is read-only.',
  },
  deleted: {
    icon: 'trash-outline',
    title: 'This chart was deleted',
    message: 'Chat is read-only.',
  },
  gone: {
    icon: 'exit-outline',
    title: 'This account is deactivated',
    message: "They won't get your message.",
  },
} as const;

/** What lies over the conversation: one thing at a time. */
type Overlay =
  | { kind: 'actions' | 'replies'; messageId: string }
  | { kind: 'picture' | 'video'; url: string }
  | { kind: 'alerts' };

/** One conversation: two people, a channel, a group or a care team. */
export function ConversationScreen({ route, navigation }: ScreenProps<ChatRoutes, 'Conversation'>) {
  const { threadId, initialMessageId } = route.params;
  const { user, userProfile } = useAuth();
  const currentUserId = user?.chatUserId ?? '';
  const level = userProfile?.levelNumber;
  const [{ messages, isLoading, isOffline, older }, conversation] = useThreadMessages(threadId);
  const { thread, isAdmin, runsIt, closed, toggleStar, togglePin, setNotificationPref } = useThreadDetail(
    route.params,
    messages,
  );
  const hasOlderFailed = older === 'failed' || (older === 'unknown' && isOffline);
  const actions = useMessageActions(threadId, conversation, isAdmin);
  const [overlay, setOverlay] = useState<Overlay | null>(null);
  const [replyTarget, setReplyTarget] = useState<ReplyTarget | null>(null);
  useSilencedToasts(threadId);
  // No new messages reach the phone while its user is out of the conversation. They load when it opens again.
  useEffect(() => {
    if (closed) return () => void conversation.load();
  }, [closed, conversation]);

  const isDm = thread.type === 'dm';
  const draftKey = `chat_${threadId}`;
  const close = () => setOverlay(null);
  const openMessage = (kind: Overlay['kind']) =>
    overlay?.kind === kind && 'messageId' in overlay ? overlay.messageId : null;
  const openFile = (kind: Overlay['kind']) =>
    overlay?.kind === kind && 'url' in overlay ? attachmentSource(overlay.url) : null;
  const selected = messages.find(({ id }) => id === openMessage('actions')) ?? null;
  const parent = useParentMessage(threadId, openMessage('replies'), messages);

  const { type, participants } = thread;
  const canSavePictures = canDownloadImages(level);
  const gestures = useMemo(
    () => ({
      onLongPress: ({ id }: ChatMessage) => setOverlay({ kind: 'actions', messageId: id }),
      onReactionPress: conversation.toggleReaction,
      onThreadPress: ({ id }: ChatMessage) => setOverlay({ kind: 'replies', messageId: id }),
      onOpenParentThread: (messageId: string) => setOverlay({ kind: 'replies', messageId }),
      onImagePress: (url: string) => setOverlay({ kind: 'picture', url }),
      onImageLongPress: canSavePictures ? (url: string) => void saveAttachedPicture(url, level) : undefined,
      onVideoPress: (url: string) => setOverlay({ kind: 'video', url }),
    }),
    [conversation, canSavePictures, level],
  );
  const renderMessage = useCallback(
    ({ message, isFirstInGroup, isLastInGroup }: MessageItem<ChatMessage>) => (
      <>
        <MessageBubble
          message={message}
          isOwnMessage={message.senderId === currentUserId}
          currentUserId={currentUserId}
          threadType={type}
          participants={participants}
          isFirstInGroup={isFirstInGroup}
          isLastInGroup={isLastInGroup}
          {...gestures}
        />
        {message.localDeliveryStatus === 'failed' && (
          <UnsentChoices
            side={type === 'dm' ? 'right' : 'left'}
            onSendAgain={() => conversation.sendAgain(message)}
            onDiscard={() => void conversation.discard(message)}
          />
        )}
      </>
    ),
    [currentUserId, type, participants, gestures, conversation],
  );

  function send(text: string, { replyToId, ...options }: MessageSendOptions) {
    conversation.send({ ...options, text, replyTo: replyToId ? replyTarget : null });
    setReplyTarget(null);
  }

  /** Each action closes the sheet from which it was chosen. */
  const then =
    (act: (message: ChatMessage) => unknown) =>
    (message: ChatMessage): void => {
      close();
      act(message);
    };

  return (
    <>
      <Screen
        scroll={false}
        header={
          <>
            <ConversationHeader
              threadDetail={thread}
              currentUserId={currentUserId}
              onBack={navigation.goBack}
              onStarToggle={toggleStar}
              onPinToggle={isDm ? togglePin : undefined}
              onNotificationPress={() => setOverlay({ kind: 'alerts' })}
              onPressSettings={
                !isDm && (runsIt || (level ?? 0) >= SETTINGS_FROM)
                  ? () => navigation.navigate('ChannelSettings', { threadId })
                  : undefined
              }
              otherThreadsUnread={useUnreadElsewhere(threadId)}
            />
            {thread.chartId && (
              <CareTeamBanner
                chartId={thread.chartId}
                patientInitials={thread.chartPatientInitials}
                patientAge={thread.chartPatientAge}
                patientSex={thread.chartPatientSex}
                chiefComplaint={thread.chartChiefComplaint}
              />
            )}
          </>
        }
        footer={
          <>
            {closed ? (
              <>
                <LeftDraft draftKey={draftKey} />
                <ChatNotice {...CLOSED[closed]} />
              </>
            ) : (
              <MessageInput
                onSend={send}
                placeholder={`Message ${thread.name}...`}
                draftKey={draftKey}
                replyTarget={replyTarget}
                onClearReply={() => setReplyTarget(null)}
                showNotifyModeratorsToggle={!isDm && level !== undefined && level < MENTIONS_CHANNEL_FROM}
                threadMembers={participants}
                userLevel={level}
                currentUserId={currentUserId}
              />
            )}
            {isOffline && <ChatNotice />}
          </>
        }
      >
        {isLoading ? (
          <LoadingState />
        ) : (
          <MessageList
            messages={messages}
            renderMessage={renderMessage}
            currentUserId={currentUserId}
            initialMessageId={initialMessageId}
            onStartReached={conversation.loadOlder}
            awaitsOlder={older !== 'none' && !hasOlderFailed}
            start={
              older === 'none' ? (
                <ConversationIntro thread={thread} dmOtherParticipant={peerOf(thread, currentUserId)} />
              ) : (
                <MissingMessages
                  label={messages.length > 0 ? 'Earlier messages' : 'Messages'}
                  hasFailed={hasOlderFailed}
                  onRetry={older === 'unknown' ? conversation.load : conversation.loadOlder}
                />
              )
            }
          />
        )}
      </Screen>

      <MessageActions
        message={selected}
        currentUserId={currentUserId}
        onClose={close}
        onReact={(message, emoji) => then(() => conversation.toggleReaction(message, emoji))(message)}
        onReply={
          closed ? undefined : then(({ id, senderName, text }) => setReplyTarget({ id, senderName, text }))
        }
        onCopy={then(actions.copy)}
        onSave={then(conversation.toggleSaved)}
        onForward={close}
        onViewHistory={then(actions.showHistory)}
        onEdit={then(actions.edit)}
        onDelete={then(actions.remove)}
        onPin={isDm ? undefined : then(actions.togglePin)}
        canPin={isAdmin}
        isPinned={selected !== null && actions.isPinned(selected)}
      />
      <ReplyThreadPanel
        parentMessage={parent}
        threadId={threadId}
        chatUserId={currentUserId}
        firstName={user?.firstName}
        isClosed={closed !== null}
        onClose={close}
        onReplyCountChange={conversation.setReplyCount}
      />
      <PictureViewer source={openFile('picture')} label="Picture" onClose={close} />
      <VideoPlayerModal source={openFile('video')} onClose={close} />
      <NotificationPicker
        visible={overlay?.kind === 'alerts'}
        chosen={thread.notificationPref}
        onClose={close}
        onChoose={(pref) => {
          if (!currentUserId) return;
          close();
          setNotificationPref(pref);
        }}
      />
    </>
  );
}

/** Counts only conversations that the lists show: the user couldn't open the others to read them. */
function useUnreadElsewhere(threadId: string): number {
  const { threads } = useChat();
  const { userLevel } = useChatTab();
  return unreadMessages(shownThreads(threads, userLevel).filter(({ id }) => id !== threadId));
}

interface MissingMessagesProps {
  label: string;
  hasFailed: boolean;
  onRetry: () => void;
}

/** Stands in place of messages that the phone hasn't loaded yet. */
function MissingMessages({ label, hasFailed, onRetry }: MissingMessagesProps) {
  return (
    <Column center pad="md" style={{ minHeight: 76 }}>
      {hasFailed ? (
        <TextButton label={`${label} didn't load. Try again`} onPress={onRetry} />
      ) : (
        <Spinner label={`Loading ${label.toLowerCase()}`} />
      )}
    </Column>
  );
}
