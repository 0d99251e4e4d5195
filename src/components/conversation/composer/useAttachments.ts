import { useState } from 'react';

import { whenPosted } from '@/api/chat/store/post';
import type { PendingAttachment } from '@/api/chat/types';
import { draftFiles } from '@/services/drafts';

/** What was picked for a message. Copies stay on the phone until it is sent: nobody can take the same photo twice. */
export function useAttachments() {
  const [attachments, setAttachments] = useState<PendingAttachment[]>([]);

  const forget = (gone: PendingAttachment[]) =>
    gone.forEach(({ id }) => void draftFiles.forget(id).catch(() => {}));

  return {
    attachments,
    add(added: PendingAttachment[]) {
      setAttachments((before) => [...before, ...added]);
      added.forEach(({ id, uri }) => void draftFiles.keep(id, uri).catch(() => {}));
    },
    remove(attachment: PendingAttachment) {
      setAttachments((before) => before.filter(({ id }) => id !== attachment.id));
      forget([attachment]);
    },
    /** Takes up those of a message that was begun earlier. */
    async restore(kept: PendingAttachment[] = []) {
      const found = await Promise.all(
        kept.map(async (file) => ({ ...file, uri: await draftFiles.find(file.id).catch(() => null) })),
      );
      const there = found.filter((file): file is PendingAttachment => file.uri !== null);
      setAttachments((before) => [...there, ...before]);
    },
    /** They belong to a message now, which makes copies of its own. */
    handOver(areCopied: Promise<unknown> = whenPosted()) {
      setAttachments([]);
      void areCopied.then(() => forget(attachments));
    },
  };
}
