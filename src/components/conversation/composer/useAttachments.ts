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
    /** Takes up those of a message that was begun earlier. */
    restore(kept: PendingAttachment[] = []) {
      setAttachments((before) => [...kept, ...before]);
    },
    /** They belong to a message now, which needs their copies until it has others. */
    handOver: () => setAttachments([]),
  };
}
