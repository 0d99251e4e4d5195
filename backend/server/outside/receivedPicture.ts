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

/** Stores a file that came with a text. */
export async function storePicture(
  backend: FunctionBackend,
  content: Buffer,
  contentType: string,
): Promise<ReceivedPicture> {
  const path = `inbound/${randomUUID()}.${contentType.split('/')[1]}`;
  await askProject(backend, 'POST', `storage/v1/object/sms-media/${path}`, {
    body: content,
    type: contentType,
  });
  const url = `${backend.project}/storage/v1/object/public/sms-media/${path}`;
  return { path, url, contentType, size: content.length };
}
