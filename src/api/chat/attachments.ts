import { messageOf } from '@/lib/text/errorText';
import { openLocalFile } from '@/services/device/localFile';
import type { LocalMedia } from '@/services/pictures/media';
import { preparePicture } from '@/services/pictures/preparePicture';
import { signedLink } from '@/services/pictures/signedLinks';
import { uploadFile } from '@/services/pictures/uploadFile';
import { getDataClient } from '@/services/supabaseData';

import type { ChatAttachment, PendingAttachment } from './types';

const BUCKET = 'chat-attachments';
const MAX_BYTES = 52_428_800;
export const TOO_LARGE = 'The maximum size is 50 MB. Send a shorter video.';
const CACHE_SECONDS = 604_800;

export const UNREADABLE = 'Take another one, or save it as a JPEG first.';

/** Whether a picture can't be read: the picker has found no size in it. */
export const isUnreadable = ({ mimeType, width }: LocalMedia) => mimeType.startsWith('image/') && width === 0;

/** Whether a file is too large to be sent. Pictures never are, since they are made smaller first. */
export async function isTooLarge({ mimeType, uri, size }: LocalMedia): Promise<boolean> {
  if (mimeType.startsWith('image/')) return false;
  const bytes = size ?? (await openLocalFile(uri).catch(() => null))?.size ?? 0;
  return bytes > MAX_BYTES;
}

/** Uploads a file of a message. This can be repeated, since the attachment keeps the id that the phone has made for it. */
export async function uploadAttachment(
  messageId: string,
  picked: PendingAttachment,
  onProgress?: (part: number) => void,
): Promise<ChatAttachment> {
  const { id } = picked;
  const file = await prepare(picked);
  const path = `${messageId}/${id}-${file.name.replace(/[^\w.-]/g, '_')}`;
  await uploadFile({
    bucket: BUCKET,
    path,
    uri: file.uri,
    mimeType: file.mimeType,
    cacheSeconds: CACHE_SECONDS,
    onProgress,
  }).catch((error: { status?: number }) => {
    throw refusal(`Upload failed: ${messageOf(error)}`, error.status);
  });

  const { publicUrl: url } = getDataClient().storage.from(BUCKET).getPublicUrl(path).data;
  const row = {
    id,
    message_id: messageId,
    url,
    mime_type: file.mimeType,
    file_name: file.name,
    file_size: file.size,
  };
  await getDataClient()
    .from('attachments')
    .upsert(row, { onConflict: 'id', ignoreDuplicates: true })
    .throwOnError();
  return { id, url, mimeType: file.mimeType, fileName: file.name, fileSize: file.size };
}

/**
 * Makes a picture smaller before it is uploaded. A picture that can't be read isn't sent, since it may contain the place
 * where it was taken.
 */
async function prepare(picked: PendingAttachment) {
  let { uri, name, mimeType } = picked;
  let { size } = await open(uri);
  if (mimeType.startsWith('image/')) {
    ({ uri, name, mimeType } = await preparePicture(picked).catch((error) => {
      throw refusal(messageOf(error), 415);
    }));
    ({ size } = await open(uri));
  }
  if (size !== null && size > MAX_BYTES) {
    const megabytes = (size / 1_048_576).toFixed(1);
    throw refusal(`File too large. Maximum size is 50MB, but file is ${megabytes}MB`, 413);
  }
  return { uri, name, mimeType, size };
}

export const isReadable = (uri: string) =>
  openLocalFile(uri).then(
    () => true,
    () => false,
  );

const open = (uri: string) =>
  openLocalFile(uri).catch((error) => {
    throw refusal(`Failed to read file: ${messageOf(error)}`, 410);
  });

/** The error's code tells the outbox whether another try can help. */
function refusal(message: string, status?: number): Error {
  return Object.assign(new Error(message), status && { code: String(status) });
}

/** Where an attachment is stored, in the form that pictures take. A file outside our storage keeps its address. */
export function attachmentSource(url: string): string | { bucket: string; path: string } {
  const [, path] = url.split(`/${BUCKET}/`);
  return path ? { bucket: BUCKET, path: decodeURIComponent(path) } : url;
}

/** An address at which an attachment can be opened for a while. */
export async function getAttachmentLink(url: string): Promise<string> {
  const source = attachmentSource(url);
  return typeof source === 'string' ? source : signedLink(source.bucket, source.path);
}
