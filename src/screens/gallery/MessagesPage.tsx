import { useState } from 'react';

import { blankMessage } from '@/api/chat/blankMessage';
import type { ChatMessage } from '@/api/chat/types';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { MessageActions } from '@/components/conversation/MessageActions';
import { MessageBubble } from '@/components/conversation/MessageBubble';
import { MessageInput } from '@/components/conversation/MessageInput';
import { ReplyThreadPanel } from '@/components/conversation/ReplyThreadPanel';
import type { ReplyTarget, ThreadParticipant } from '@/components/conversation/types';
import { PictureViewer } from '@/components/pictures/PictureViewer';

import { Example, ignore } from './Example';

const ME = 'me';
const THREAD_ID = '7e000000-0000-4000-8000-000000000000';
const PHOTO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9"><path fill="#2659D2" d="M0 0h16v9H0z"/><path fill="#FFF" d="M7 2h2v2h2v2H9v2H7V6H5V4h2z"/></svg>',
)}`;
const MEMBERS: ThreadParticipant[] = [
  { userId: ME, name: 'Dana Whitfield', role: 'Paramedic' },
  { userId: 'marcus', name: 'Marcus de la Cruz', role: 'EMT' },
  { userId: 'priya', name: 'Priya Raman', role: 'Registered nurse' },
];

function message(id: string, parts: Partial<ChatMessage>): ChatMessage {
  return blankMessage({
    id: `7e000000-0000-4000-8000-00000000000${id}`,
    threadId: THREAD_ID,
    senderId: 'marcus',
    senderName: 'Marcus de la Cruz',
    senderRole: 'EMT',
    createdDate: '2026-07-04T22:05:00Z',
    ...parts,
  });
}

const OWN = { senderId: ME, senderName: 'Dana Whitfield', senderRole: 'Paramedic' };
const QUESTION = message('1', {
  text: 'Who has the second AED? @Dana it should be at Gate 4, beside the first-aid tent.',
  replyCount: 2,
  savedByUserIds: [ME],
  reactions: [
    { emoji: '👍', userIds: [ME, 'priya'] },
    { emoji: '👀', userIds: ['priya'] },
  ],
});
const MESSAGES = [
  QUESTION,
  message('2', {
    attachments: [
      { id: 'a', url: PHOTO, mimeType: 'image/png', fileName: 'gate.png', fileSize: 2048 },
      { id: 'b', url: PHOTO, mimeType: 'video/mp4', fileName: 'crowd.mp4', fileSize: 7_340_032 },
      { id: 'c', url: PHOTO, mimeType: 'application/pdf', fileName: 'Site plan.pdf', fileSize: 1536 },
    ],
  }),
  message('3', { ...OWN, text: 'On my way with it.', isEdited: true, readByUserIds: ['marcus', 'priya'] }),
  message('4', { ...OWN, text: 'Two minutes.', localDeliveryStatus: 'queued', replyTo: quoteOf(QUESTION) }),
  message('5', { ...OWN, text: 'Which entrance?', localDeliveryStatus: 'failed' }),
  message('6', { text: 'Message deleted' }),
];

function quoteOf({ id, text, senderName }: ChatMessage): ReplyTarget {
  return { id, text, senderName };
}

/** What conversations are made of, in chats, care teams and texts. */
export function MessagesPage() {
  const [pressed, setPressed] = useState<ChatMessage | null>(null);
  const [parent, setParent] = useState<ChatMessage | null>(null);
  const [target, setTarget] = useState<ReplyTarget | null>(null);
  const [picture, setPicture] = useState<string | null>(null);
  const close = () => setPressed(null);
  return (
    <>
      {['channel', 'dm'].map((threadType) => (
        <Example key={threadType} name={`MessageBubble, ${threadType}`}>
          <Column style={{ marginHorizontal: -16 }}>
            {MESSAGES.map((shown, index) => (
              <MessageBubble
                key={shown.id}
                message={shown}
                isOwnMessage={shown.senderId === ME}
                currentUserId={ME}
                threadType={threadType}
                isFirstInGroup={shown.senderId !== MESSAGES[index - 1]?.senderId}
                isLastInGroup={shown.senderId !== MESSAGES[index + 1]?.senderId}
                participants={MEMBERS}
                onLongPress={setPressed}
                onThreadPress={setParent}
                onImagePress={setPicture}
              />
            ))}
          </Column>
        </Example>
      ))}
      <Example name="MessageInput">
        <MessageInput
          onSend={ignore}
          replyTarget={target}
          onClearReply={() => setTarget(null)}
          showNotifyModeratorsToggle
          threadMembers={MEMBERS}
          userLevel={3}
          currentUserId={ME}
        />
      </Example>
      <Row gap="sm" wrap>
        <Button kind="secondary" label="MessageActions" onPress={() => setPressed(MESSAGES[2]!)} />
        <Button kind="secondary" label="ReplyThreadPanel" onPress={() => setParent(QUESTION)} />
      </Row>
      <MessageActions
        message={pressed}
        currentUserId={ME}
        onClose={close}
        onReact={close}
        onReply={(answered) => {
          setTarget(quoteOf(answered));
          close();
        }}
        onCopy={close}
        onSave={close}
        onForward={close}
        onViewHistory={close}
        onEdit={close}
        onDelete={close}
        onPin={close}
        canPin
      />
      <ReplyThreadPanel
        parentMessage={parent}
        threadId={THREAD_ID}
        chatUserId=""
        onClose={() => setParent(null)}
      />
      <PictureViewer source={picture} label="Gate 4" onClose={() => setPicture(null)} />
    </>
  );
}
