import { randomUUID } from 'node:crypto';

import type { FunctionBackend } from '../functionBackend';
import { askProject } from '../functions/askProject';

/** A picture or another file that came with a text, as `texting.receive` takes it. */
export interface ReceivedPicture {
  path: string;
  url: string;
  contentType: string;
  size: number;
}

/** Stores a file that came with a text. Its folder has the text's id as its name, so whoever sees the text can open it. */
export async function storePicture(
  backend: FunctionBackend,
  textId: string,
  content: Buffer,
  contentType: string,
): Promise<ReceivedPicture> {
  const path = `${textId}/${randomUUID()}.${contentType.split('/')[1]}`;
  await askProject(backend, 'POST', `storage/v1/object/chat-attachments/${path}`, {
    body: content,
    type: contentType,
  });
  const url = `${backend.project}/storage/v1/object/public/chat-attachments/${path}`;
  return { path, url, contentType, size: content.length };
}
