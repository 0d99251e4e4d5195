import { setStringAsync } from 'expo-clipboard';
import { useCallback, useEffect, useMemo, useState } from 'react';

import { attachmentSource } from '@/api/chat/attachments';
import { contactOf, labelContact } from '@/api/texting/contacts';
import { markMessagesRead, smsThread, type CommunicationLog } from '@/api/texting/logs';
import { conversationState, moveSingleMessage } from '@/api/texting/marks';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { MessageList, type MessageItem } from '@/components/conversation/MessageList';
import { saveAttachedPicture } from '@/components/conversation/saveAttachedPicture';
import { VideoPlayerModal } from '@/components/conversation/VideoPlayerModal';
import { useSilencedChannel } from '@/components/notifications/useSilencedToasts';
import { askForText } from '@/components/overlays/askForText';
import { PictureViewer } from '@/components/pictures/PictureViewer';
import { Screen } from '@/components/screen/Screen';
import { AccessDenied } from '@/components/states/AccessDenied';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { OldDataLine } from '@/components/states/OldDataLine';
import { nameOfPhone } from '@/components/texting/texts';
import { useConversationMarks } from '@/components/texting/useConversationMarks';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { usePages } from '@/contexts/data/usePages';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useIsInFront } from '@/contexts/shell/useIsInFront';
import { useUnsentTexts, type UnsentText } from '@/contexts/texting/unsentTexts';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { showAlert } from '@/services/alert';
import { offerAgain } from '@/services/ask';
import { attempt } from '@/services/attempt';
import { canDownloadImages } from '@/services/pictures/saveImage';

import type { SmsRoutes } from '../routes';

import { ConfirmationRequest } from './ConfirmationRequest';
import { isCalloutNotice } from './routing';
import { TextActions } from './TextActions';
import { CalloutNotice, TextBubble } from './TextBubble';
import { TextComposer } from './TextComposer';
import { textMessages, type TextMessage } from './textMessages';
import { ThreadHeader } from './ThreadHeader';
import { useResolvePrompt } from './useResolvePrompt';

/** A conversation that is neither resolved nor snoozed. */
const OPEN = { resolvedAt: null, snoozedUntil: null };

type SmsThreadProps = ScreenProps<SmsRoutes, 'SmsThread'>;

/** The texts between an office team and a phone outside the office. */
export function SmsThreadScreen(props: SmsThreadProps) {
  const { channelTag } = props.route.params;
  const { visibleSmsChannels: channels, showSmsTab, smsAccessLoading } = useChatTab();
  const isDenied = channels
    ? !channels.some(({ tag }) => tag === channelTag)
    : !smsAccessLoading && !showSmsTab;
  if (isDenied) {
    return (
      <AccessDenied feature={`#${channelTag}`} message="You do not have permission to view this channel." />
    );
  }
  return <Thread {...props} />;
}

function Thread({ route, navigation }: SmsThreadProps) {
  const { channelTag } = route.params;
  const phone = route.params.phoneNumber.replace(/^(?!\+)/, '+');
  const { user, userProfile } = useAuth();
  const level = userProfile?.levelNumber;
  const { visibleSmsChannels: channels = [] } = useChatTab();
  const { data: contact } = useLoaded(contactOf(phone));
  const reading = usePages(smsThread(channelTag, phone));
  const { data: logs, oldSince, loadMore, isLoadingMore } = reading;
  const { unsent, isSending, write, send } = useUnsentTexts(channelTag, phone, logs);
  const messages = useMemo(() => textMessages(logs ?? [], unsent), [logs, unsent]);
  const [held, setHeld] = useState<TextMessage | null>(null);
  const [picture, setPicture] = useState<string | null>(null);
  const [film, setFilm] = useState<string | null>(null);
  const state = useLoaded(conversationState(channelTag, phone)).data ?? OPEN;
  const lastMessageAt = logs?.[0]?.createdAt;
  const conversation = { phoneNumber: phone, contact: contact ?? null, lastMessageAt, ...state };
  const marks = useConversationMarks(channelTag);
  const { prompt, noteReply } = useResolvePrompt(logs ?? [], state.resolvedAt !== null, () =>
    marks.resolve(conversation),
  );
  useSilencedChannel(channelTag);
  useReadMarks(logs, user?.chatUserId);

  const name = nameOfPhone(phone, contact);
  const newPhone = contact?.supersededByPhone;
  const isColleagues = contact?.chatUserId || contact?.bubbleUserId;
  // Until the contact is loaded, the number may belong to a colleague, who can't be renamed.
  const mayName = contact !== undefined && (!isColleagues || Boolean(newPhone));
  const switchNumber = () =>
    newPhone && navigation.replace('SmsThread', { channelTag, phoneNumber: newPhone });

  async function nameNumber(typed = contact?.displayName ?? ''): Promise<void> {
    const words = { title: 'Name this contact', message: `Whose number is ${formatPhoneNumber(phone)}?` };
    const label = await askForText({ ...words, text: typed, maxLength: 200 });
    if (!label || !user?.chatUserId) return;
    await attempt(() => labelContact(phone, label, user.chatUserId!), {
      tell: (title, message) => offerAgain(title, message, () => nameNumber(label)),
    });
  }

  const canSave = canDownloadImages(level);
  const renderMessage = useCallback(
    ({ message, ...group }: MessageItem<TextMessage>) =>
      message.log && isCalloutNotice(message.log) ? (
        <CalloutNotice log={message.log} />
      ) : (
        <TextBubble
          message={message}
          {...group}
          onHold={setHeld}
          onPicture={setPicture}
          onPictureHold={canSave ? (url) => void saveAttachedPicture(url, level) : undefined}
          onFilm={setFilm}
          onRetry={(text: UnsentText) => void send(text)}
        />
      ),
    [canSave, level, send],
  );

  return (
    <>
      <Screen
        scroll={false}
        header={
          <>
            <ThreadHeader
              phone={phone}
              contact={contact}
              channel={channels.find(({ tag }) => tag === channelTag)?.label ?? channelTag}
              isResolved={state.resolvedAt !== null}
              isSnoozed={state.snoozedUntil !== null}
              onBack={navigation.goBack}
              onName={mayName ? () => void nameNumber() : undefined}
              onActions={() => marks.showOptions(conversation)}
            />
            {newPhone && <ChangedNumber name={contact.displayName} onSwitch={switchNumber} />}
            {contact && <ConfirmationRequest contact={contact} phone={phone} channelTag={channelTag} />}
            <OldDataLine since={oldSince} />
          </>
        }
        footer={
          <TextComposer
            draftKey={`sms_${channelTag}_${phone}`}
            isSending={isSending}
            mayWrite={() => (newPhone ? askAboutOldNumber(name, switchNumber) : Promise.resolve(true))}
            onWrite={async (text, pictures) => {
              const written = await write(text, pictures);
              void send(written).then((isSent) => isSent && noteReply(written.id));
            }}
          />
        }
      >
        {messages.length > 0 ? (
          <MessageList
            messages={messages}
            renderMessage={renderMessage}
            currentUserId="me"
            onStartReached={loadMore}
            awaitsOlder={isLoadingMore || loadMore !== undefined}
            start={isLoadingMore ? <Spinner label="Loading earlier messages" /> : undefined}
          />
        ) : (
          <NotLoaded {...reading} empty={<EmptyState icon="chatbubble-outline" title="No messages yet" />} />
        )}
      </Screen>
      <TextActions
        log={held?.log ?? null}
        movedWith={held?.exchange?.length ?? 0}
        channels={channels.filter(({ tag }) => tag !== channelTag)}
        onMove={(tag) => attempt(() => moveSingleMessage(idsOf(held), tag), { failureTitle: 'Not moved' })}
        onCopy={(text) => void setStringAsync(text)}
        onForward={(prefillBody) => navigation.navigate('SmsCompose', { prefillBody })}
        onClose={() => setHeld(null)}
      />
      <PictureViewer
        source={picture && attachmentSource(picture)}
        label="Picture"
        onClose={() => setPicture(null)}
      />
      <VideoPlayerModal source={film && attachmentSource(film)} onClose={() => setFilm(null)} />
      {prompt}
    </>
  );
}

const idsOf = (message: TextMessage | null) =>
  message ? [message.id, ...(message.exchange ?? []).map(({ id }) => id)] : [];

/** Marks the texts as read while the conversation is in front. */
function useReadMarks(logs: CommunicationLog[] | undefined, userId: string | null | undefined) {
  const isInFront = useIsInFront();
  const unread = (logs ?? [])
    .filter(
      ({ direction, readers }) => direction === 'inbound' && !readers.some((one) => one.userId === userId),
    )
    .map(({ id }) => id)
    .join();
  useEffect(() => {
    if (!isInFront || !userId || !unread) return;
    markMessagesRead(userId, unread.split(',')).catch((error: Error) =>
      console.warn('[SMS] Failed to mark messages read:', error.message),
    );
  }, [isInFront, userId, unread]);
}

function ChangedNumber({ name, onSwitch }: { name: string | null; onSwitch: () => void }) {
  const whose = name ? `${name}'s` : 'This';
  return (
    <Touchable
      accessibilityLabel={`${name ?? 'This contact'}'s number has changed. Tap to switch to new number.`}
      onPress={onSwitch}
    >
      <Row wrap gap="sm" padX="md" padY="sm" background="card">
        <Icon name="warning" color="alert" />
        <Text fill size="label">{`${whose} number has changed.`}</Text>
        <Column>
          <Text size="label" weight="semiBold" color="accent">
            Text new number
          </Text>
        </Column>
        <Icon name="chevron-forward" size={16} color="accent" />
      </Row>
    </Touchable>
  );
}

/** Asks whether to send the text although the contact's number has changed. */
function askAboutOldNumber(name: string, onSwitch: () => void): Promise<boolean> {
  return new Promise((answer) =>
    showAlert(
      'Old Number',
      `${name}'s number has changed. This message will go to their old number and may not be delivered.`,
      [
        { text: 'Switch to new number', onPress: () => (answer(false), onSwitch()) },
        { text: 'Send anyway', onPress: () => answer(true) },
        { text: 'Cancel', style: 'cancel', onPress: () => answer(false) },
      ],
    ),
  );
}
