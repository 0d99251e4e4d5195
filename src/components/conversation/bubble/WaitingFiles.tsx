import { useEffect, useState } from 'react';

import { uploadProgress } from '@/api/chat/store/uploadProgress';
import { getWaitingAttachments } from '@/api/chat/store/waitingAttachments';
import type { ChatAttachment, ChatMessage } from '@/api/chat/types';
import { useStore } from '@/lib/state/store';
import { Text } from '@/components/basics/Text';

import { Attachments, type AttachmentsProps } from './Attachments';

interface WaitingFilesProps extends Omit<AttachmentsProps, 'attachments'> {
  message: ChatMessage;
}

/** What was sent with a message and is still on this phone, so that nobody thinks it lost. */
export function WaitingFiles({ message, ...gestures }: WaitingFilesProps) {
  const { id, senderId, localDeliveryStatus, attachments } = message;
  const [files, setFiles] = useState<ChatAttachment[]>([]);
  const progress = useStore(uploadProgress);
  const arrived = attachments.length;
  useEffect(() => {
    let isWanted = true;
    getWaitingAttachments({ id, senderId }).then(
      (waiting) => isWanted && setFiles(waiting),
      () => {},
    );
    return () => void (isWanted = false);
  }, [id, senderId, localDeliveryStatus, arrived]);

  const waiting = files.filter((file) => !attachments.some((other) => other.id === file.id));
  if (waiting.length === 0) return null;
  const parts = waiting.flatMap((file) => progress[file.id] ?? []);
  return (
    <>
      <Attachments attachments={waiting} {...gestures} />
      {parts.length > 0 && (
        <Text size="caption" color="textMuted">
          {`Uploading ${Math.round(Math.min(...parts) * 100)} %`}
        </Text>
      )}
    </>
  );
}
