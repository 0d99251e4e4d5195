/*
 * Shows a chart's conversations, with the care team and, where there is one, with the guardian.
 * Membership of the care team is checked first, and the chat is loaded in the inner component, so
 * it isn't requested here for anybody else. useChartChat supplies the messages, the chosen
 * conversation and the actions; what is kept here is which message is being answered and which
 * picture or video is open. After discharge the input gives way to a notice and any draft left
 * behind.
 */
import { useState } from 'react';
import { useWindowDimensions } from 'react-native';

import type { NativeChart } from '@/api/charts/chart';
import { attachmentSource } from '@/api/chat/attachments';
import type { ChatMessage } from '@/api/chat/types';
import { Column, Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { LeftDraft } from '@/components/conversation/LeftDraft';
import { MessageBubble } from '@/components/conversation/MessageBubble';
import { MessageInput } from '@/components/conversation/MessageInput';
import { MessageList, type MessageItem } from '@/components/conversation/MessageList';
import { UnsentChoices } from '@/components/conversation/UnsentChoices';
import { VideoPlayerModal } from '@/components/conversation/VideoPlayerModal';
import { PictureViewer } from '@/components/pictures/PictureViewer';
import { Screen } from '@/components/screen/Screen';
import { EmptyState } from '@/components/states/EmptyState';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { OldDataLine } from '@/components/states/OldDataLine';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useAuth } from '@/contexts/session/AuthProvider';

import { useChartChat } from './useChartChat';

/**
 * Wording that differs between the two conversations. The keys are the values of `kind`, so they
 * serve for lookup and for the tabs alike.
 */
const KINDS = {
  chart: {
    chip: 'Care Team',
    about:
      'Care team chats are kept for 90 days, then deleted. Collaborative space — not part of the patient record. Document clinical info in the chart sections.',
    placeholder: 'Message care team...',
    failure: 'Unable to load care team chat.',
  },
  chart_guardian: {
    chip: 'Guardian',
    about: 'Messages with the patient’s guardian. SMS sent + received via the guardian’s phone.',
    placeholder: 'Reply to guardian via SMS...',
    failure: 'Unable to load guardian thread.',
  },
} as const;

/** What the care team says to each other about the patient, and to a minor's guardian. */
export function ChatTab() {
  const { chart } = useChart();
  const userId = useAuth().user?.userId;
  if (!chart) return null;
  // Without a user id, the locked notice below is shown as well.
  if (userId && chart.patientCareTeam.includes(userId)) return <Conversation chart={chart} />;
  return (
    <EmptyState
      icon="lock-closed-outline"
      title="Care Team Chat"
      message="Only the patient's care team can read and write here."
    />
  );
}

/**
 * One instance serves both conversations. The `key={kind}` on the input, the left draft and the
 * list builds these anew at a switch, so that their inner state, such as typed text, isn't carried
 * from the team's chat into the guardian's.
 */
function Conversation({ chart }: { chart: NativeChart }) {
  // When the chart itself is old, the chat's own line on old data is left out.
  const isChartOld = useChart().oldSince !== null;
  const { kind, setKind, isOver, hasGuardian, unreadOfGuardian, ...chat } = useChartChat(chart);
  // Holds the id and not the message, so the quoted text follows later corrections. If the id
  // isn't among the current messages, there is no reply target.
  const [answeredId, setAnsweredId] = useState<string | null>(null);
  const [picture, setPicture] = useState<string | null>(null);
  const [film, setFilm] = useState<string | null>(null);
  const { about, placeholder, failure } = KINDS[kind];
  const { accountId, messages, sendAgain, discard } = chat;
  const answered = messages.find(({ id }) => id === answeredId);
  const replyTarget = answered
    ? { id: answered.id, senderName: answered.senderName, text: answered.text }
    : null;
  // Separate for each chart and conversation: chart 7 has 'chart_chat_7_chart' and
  // 'chart_chat_7_chart_guardian'. The input and the left draft share the key, so text that was
  // begun before the discharge can still be found after it.
  const draftKey = `chart_chat_${chart.id}_${kind}`;
  // Large type makes a screen hold less, so the height is divided by the font scale: 800 at a
  // scale of 1.5 gives 533, which is below 600 and counts as tight. A scale below 1 is taken as 1,
  // so small type doesn't make a short screen count as roomy.
  const { height, fontScale } = useWindowDimensions();
  // On a small screen, the note on what the chat is for scrolls away with the first message.
  const isTight = height / Math.max(1, fontScale) < 600;

  // A failed message gets the choices to send it again or discard it directly below its bubble.
  const renderMessage = ({ message, isFirstInGroup, isLastInGroup }: MessageItem<ChatMessage>) => (
    <>
      <MessageBubble
        message={message}
        isOwnMessage={message.senderId === accountId}
        currentUserId={accountId}
        threadType="channel"
        isFirstInGroup={isFirstInGroup}
        isLastInGroup={isLastInGroup}
        onLongPress={answer}
        onImagePress={setPicture}
        onVideoPress={setFilm}
      />
      {message.localDeliveryStatus === 'failed' && (
        <UnsentChoices onSendAgain={() => sendAgain(message)} onDiscard={() => discard(message)} />
      )}
    </>
  );
  // Declared after renderMessage, which reads it when the list draws a message; by then it is set.
  const answer = ({ id }: ChatMessage) => setAnsweredId(id);

  // This return and the next must stay below the hooks, which React needs to run in the same order
  // at each render. Both also replace the tabs, so the conversation can't be switched until it has
  // loaded.
  if (chat.isLoading) return <LoadingState label="Loading care team chat..." />;
  if (chat.failed) {
    return <ErrorState title={failure} retrying={chat.isRefreshing} onRetry={chat.refresh} />;
  }
  // The note on the chat's purpose appears once: as the start of the list on a tight screen with
  // messages, otherwise fixed above the content.
  return (
    <>
      <Screen
        scroll={false}
        footer={
          isOver ? (
            <Column gap="sm">
              <LeftDraft key={kind} draftKey={draftKey} />
              <Row gap="sm" center>
                <Icon name="lock-closed" color="iconSecondary" />
                <Text shrink color="textSecondary">
                  This chart has been discharged. Chat is read-only.
                </Text>
              </Row>
            </Column>
          ) : (
            <MessageInput
              key={kind}
              isTextOnly
              placeholder={placeholder}
              draftKey={draftKey}
              replyTarget={replyTarget}
              onClearReply={() => setAnsweredId(null)}
              onSend={(text) => chat.send(text, replyTarget)}
            />
          )
        }
      >
        {hasGuardian && (
          <Row role="tablist" gap="sm" padX="md" style={{ paddingTop: 8 }}>
            {(['chart', 'chart_guardian'] as const).map((one) => (
              <Chip
                key={one}
                role="tab"
                label={
                  one === 'chart_guardian' && one !== kind && unreadOfGuardian > 0
                    ? `${KINDS[one].chip} · ${unreadOfGuardian} new`
                    : KINDS[one].chip
                }
                selected={one === kind}
                onPress={() => setKind(one)}
              />
            ))}
          </Row>
        )}
        <OldDataLine since={isChartOld ? null : chat.oldSince} />
        {!(isTight && messages.length > 0) && <About text={about} />}
        {messages.length > 0 ? (
          <MessageList
            key={kind}
            start={isTight ? <About text={about} /> : undefined}
            messages={messages}
            renderMessage={renderMessage}
            currentUserId={accountId}
          />
        ) : (
          <EmptyState
            icon="chatbubbles-outline"
            title="Care Team Chat"
            message={
              isOver ? 'No messages were sent for this chart.' : 'Start a conversation with the care team.'
            }
          />
        )}
      </Screen>
      <PictureViewer
        source={picture && attachmentSource(picture)}
        label="Picture"
        isConfidential
        onClose={() => setPicture(null)}
      />
      <VideoPlayerModal source={film && attachmentSource(film)} onClose={() => setFilm(null)} />
    </>
  );
}

const About = ({ text }: { text: string }) => (
  <Row gap="sm" padX="md" padY="sm" align="start">
    <Icon name="information-circle-outline" color="iconSecondary" />
    <Text fill size="note" color="textQuiet">
      {text}
    </Text>
  </Row>
);
