import { isReadable } from '../attachments';
import { deleteMessage, findMessage } from '../messages';
import type { PendingAttachment } from '../types';

import { locateFile } from './waitingFiles';

export const GONE = 'The file is no longer on this phone';

/** Whether a message had only files, and none of them can be read any more. */
export async function isEmptied(text: string, files: PendingAttachment[]): Promise<boolean> {
  if (text || files.length === 0) return false;
  for (const file of files) if (await isReadable(await locateFile(file))) return false;
  return true;
}

/**
 * Deletes a message that others would get empty. False if the server has a text or a file of it, which another browser tab
 * may have sent.
 */
export async function takeBackEmpty(messageId: string): Promise<boolean> {
  const stored = await findMessage(messageId);
  if (stored && (stored.text || stored.attachments.length > 0)) return false;
  if (stored) await deleteMessage(messageId);
  return true;
}
