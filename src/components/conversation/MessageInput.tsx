import { useEffect, useEffectEvent, useRef, useState } from 'react';

import type { TextInput } from 'react-native';

import type { PendingAttachment } from '@/api/chat/types';
import { watchPastes } from '@/services/pictures/watchPastes';

import { useDraft } from '../forms/useDraft';
import { Column } from '../basics/Box';
import { IconButton } from '../basics/IconButton';

import { ForWriters } from './composer/ForWriters';
import { handleAttachmentPress, toAttachment } from './composer/addMedia';
import { AttachmentStrip } from './composer/AttachmentStrip';
import { MentionPopover } from './composer/MentionPopover';
import { NotifySupervisors } from './composer/NotifySupervisors';
import { ReplyBar } from './composer/ReplyBar';
import { SendRow } from './composer/SendRow';
import { useAttachments } from './composer/useAttachments';
import { useMentions, type MentionSelection } from './composer/useMentions';
import type { MessageInputProps, MessageSendOptions } from './types';

/** Where messages are written. It hands over what is to be sent, and is ready for the next one at once. */
export const MessageInput = (props: MessageInputProps) => (
  <ForWriters>
    <Composer {...props} />
  </ForWriters>
);

function Composer({
  onSend,
  placeholder = 'Message...',
  draftKey,
  replyTarget,
  onClearReply,
  isTextOnly = false,
  showNotifyModeratorsToggle = false,
  threadMembers = [],
  userLevel = 1,
  currentUserId,
}: MessageInputProps) {
  const [text, setText] = useState('');
  const { attachments, add, ...files } = useAttachments();
  const [notifyModerators, setNotifyModerators] = useState(false);
  const field = useRef<TextInput>(null);
  const caret = useRef(0);
  /** The text that was typed last, until the field has reported the position of the caret in it. */
  const typed = useRef<string | null>(null);
  const [selection, setSelection] = useState<{ start: number; end: number }>();
  const mentions = useMentions();
  const { selectedMentions, restoreMentions } = mentions;
  const canSend = text.trim() !== '' || attachments.length > 0;

  usePastes(field, (pasted) => !isTextOnly && add(pasted));
  useDraft(draftKey, { text, mentions: selectedMentions, attachments }, (draft) => {
    setText(draft.text);
    restoreMentions(draft.mentions);
    files.restore(draft.attachments);
  });

  function handleChange(changed: string) {
    setText(changed);
    mentions.handleTextChange(changed, caret.current);
    typed.current = changed;
  }

  /**
   * Phones and browsers may report the caret only after the text that has moved it. Then the mention is looked for again.
   */
  function handleCaret(start: number) {
    caret.current = start;
    setSelection(undefined);
    if (typed.current !== null) mentions.handleTextChange(typed.current, start);
    typed.current = null;
  }

  function mention(chosen: MentionSelection) {
    const changed = mentions.insertMention(text, caret.current, chosen);
    // The caret goes right behind the mention.
    const start = changed.endsWith(text.slice(caret.current))
      ? changed.length - (text.length - caret.current)
      : changed.length;
    setText(changed);
    setSelection({ start, end: start });
    mentions.setShowMentionPopover(false);
    field.current?.focus();
  }

  function handleSend() {
    if (!canSend) return;
    const mentionedUserIds = mentions.getMentionedUserIds();
    const options: MessageSendOptions = {
      ...(replyTarget && { replyToId: replyTarget.id }),
      ...(attachments.length > 0 && { attachments }),
      ...(notifyModerators && { notifyModerators }),
      ...(mentionedUserIds.length > 0 && { mentionedUserIds }),
      ...(mentions.hasChannelMention() && { hasChannelMention: true }),
    };
    onSend(text.trim(), options);
    setText('');
    files.handOver();
    setNotifyModerators(false);
    mentions.clearMentions();
    onClearReply?.();
  }

  return (
    <Column gap="sm">
      {replyTarget && <ReplyBar target={replyTarget} onClose={onClearReply} />}
      {attachments.length > 0 && <AttachmentStrip attachments={attachments} onRemove={files.remove} />}
      {showNotifyModeratorsToggle && (
        <NotifySupervisors value={notifyModerators} onValueChange={setNotifyModerators} />
      )}
      <MentionPopover
        visible={mentions.showMentionPopover}
        searchText={mentions.mentionQuery ?? ''}
        threadMembers={threadMembers.filter(({ userId }) => userId !== currentUserId)}
        userLevel={userLevel}
        onSelect={mention}
      />
      <SendRow
        ref={field}
        left={
          !isTextOnly && (
            <IconButton
              icon="add"
              label="Add media"
              onPress={() => void handleAttachmentPress(add, draftKey)}
            />
          )
        }
        placeholder={placeholder}
        value={text}
        selection={selection}
        onChangeText={handleChange}
        onSelectionChange={({ nativeEvent }) => handleCaret(nativeEvent.selection.start)}
        canSend={canSend}
        onSend={handleSend}
      />
    </Column>
  );
}

function usePastes(field: React.RefObject<TextInput | null>, add: (added: PendingAttachment[]) => void) {
  const take = useEffectEvent(add);
  useEffect(() => watchPastes(field.current, (pictures) => take(pictures.map(toAttachment))), [field]);
}
