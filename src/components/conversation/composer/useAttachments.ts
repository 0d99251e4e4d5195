import { useState } from 'react';

import type { PendingAttachment } from '@/api/chat/types';
import { draftPictures } from '@/services/pictures/draftPictures';

/** What was picked for a message. Copies stay on the phone until it is sent: nobody can take the same photo twice. */
export function useAttachments() {
  const [attachments, setAttachments] = useState<PendingAttachment[]>([]);

  return {
    attachments,
    add(added: PendingAttachment[]) {
      setAttachments((before) => [...before, ...added]);
      added.forEach((file) => void draftPictures.keep(file, file.id));
    },
    remove(attachment: PendingAttachment) {
      setAttachments((before) => before.filter(({ id }) => id !== attachment.id));
      draftPictures.forget(attachment);
    },
    /** Adds the files of a draft. */
    restore(kept: PendingAttachment[] = []) {
      setAttachments((before) => [...kept, ...before]);
    },
    /** Empties the list after the message was handed over. The copies stay, since the message still needs them. */
    handOver: () => setAttachments([]),
  };
}
