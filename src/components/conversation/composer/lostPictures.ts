import { draftFiles, drafts } from '@/services/unsent/drafts';
import type { LocalMedia } from '@/services/pictures/media';

import { toAttachment } from './addMedia';

/** Puts what was picked for a message into its draft, as the composer keeps it. */
export async function addToDraft(draftKey: string, media: LocalMedia[]): Promise<void> {
  const added = media.map(toAttachment);
  for (const { id, uri } of added) await draftFiles.keep(id, uri);
  const draft = JSON.parse((await drafts.read(draftKey)) ?? 'null') as { attachments?: object[] } | null;
  const attachments = [...(draft?.attachments ?? []), ...added];
  await drafts.keep(draftKey, JSON.stringify({ text: '', mentions: [], ...draft, attachments }));
}
