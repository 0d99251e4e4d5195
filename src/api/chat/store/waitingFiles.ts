import { keptFiles } from '@/services/device/keptFiles';
import { draftFiles } from '@/services/unsent/drafts';

import type { PendingAttachment } from '../types';

/** The files of messages that wait to be sent. */
export const waitingFiles = keptFiles('chat');

/** Where a file is looked for. If the phone had no room for another copy, there is only the draft's. */
const shelves = [waitingFiles, draftFiles];

/** Where a file of a waiting message can be read: the address under which it was picked ends with the app. */
export async function locateFile({ id, uri }: PendingAttachment): Promise<string> {
  for (const shelf of shelves) {
    const copy = await shelf.find(id).catch(() => null);
    if (copy) return copy;
  }
  return uri;
}

export async function forgetFile({ id }: PendingAttachment): Promise<void> {
  for (const shelf of shelves) await shelf.forget(id).catch(() => {});
}
