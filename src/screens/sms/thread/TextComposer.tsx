import { useState } from 'react';

import type { PendingAttachment } from '@/api/chat/types';
import { Column } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { handleAttachmentPress } from '@/components/conversation/composer/addMedia';
import { AttachmentStrip } from '@/components/conversation/composer/AttachmentStrip';
import { SendRow } from '@/components/conversation/composer/SendRow';
import { useAttachments } from '@/components/conversation/composer/useAttachments';
import { useDraft } from '@/components/forms/useDraft';
import { useSending } from '@/components/forms/useSending';

const MAX_PICTURES = 10;
const MAX_LETTERS = 1600;

interface TextComposerProps {
  draftKey: string;
  /** While a text is being sent, the next one can be written but not sent. */
  isSending: boolean;
  /** Asked before the text leaves the field. */
  mayWrite: () => Promise<boolean>;
  /** Resolves once the text is kept on the phone. */
  onWrite: (text: string, pictures: PendingAttachment[]) => Promise<void>;
}

/** Where a text is written, with up to ten pictures. */
export function TextComposer({ draftKey, isSending, mayWrite, onWrite }: TextComposerProps) {
  const [text, setText] = useState('');
  const { attachments, add, remove, restore } = useAttachments();
  const { isSending: isKeeping, run } = useSending();
  const dropDraft = useDraft(draftKey, { text, attachments }, (draft) => {
    setText(draft.text);
    restore(draft.attachments);
  });
  const isEmpty = text.trim() === '' && attachments.length === 0;

  const addPictures = (added: PendingAttachment[]) => add(added.slice(0, MAX_PICTURES - attachments.length));
  const write = () =>
    run(
      async () => {
        if (!(await mayWrite())) return false;
        await onWrite(text.trim(), attachments);
        // What the user typed while the pictures were being prepared stays in the field as the next text.
        setText((now) => (now.startsWith(text) ? now.slice(text.length).trimStart() : now));
        attachments.forEach(remove);
        dropDraft();
      },
      { failureTitle: 'Not sent', failureMessage: "A picture can't be read. Take another one." },
    );

  return (
    <Column gap="sm">
      {attachments.length > 0 && <AttachmentStrip attachments={attachments} onRemove={remove} />}
      <SendRow
        left={
          <IconButton
            icon="image-outline"
            label="Add image"
            disabled={isKeeping || attachments.length >= MAX_PICTURES}
            onPress={() => void handleAttachmentPress(addPictures, draftKey, ['images'])}
          />
        }
        placeholder="Type a message..."
        maxLength={MAX_LETTERS}
        value={text}
        onChangeText={setText}
        canSend={!isEmpty && !isSending && !isKeeping}
        onSend={() => void write()}
      />
    </Column>
  );
}
