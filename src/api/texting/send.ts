import { messageOf } from '@/lib/text/errorText';
import { isUnanswered } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { uploadFile } from '@/services/pictures/uploadFile';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

import { TEXTS } from './channels';

/** No answer came: the text may have gone out all the same. */
export class SmsNetworkError extends Error {
  override name = 'SmsNetworkError';
}

/** The server has refused to send the text. Its message is for people. */
export class SmsSendError extends Error {
  override name = 'SmsSendError';
  constructor(
    message: string,
    readonly statusCode?: number,
  ) {
    super(message);
  }
}

export interface SentMedia {
  url: string;
  contentType: string;
}

export interface OutgoingText {
  /** As `normalizePhoneE164` gives it. */
  to: string;
  message: string;
  /** If left out, the server chooses the channel. */
  channelTag?: string;
  relatedProjectId?: string;
  mediaUrls?: SentMedia[];
  /** Make one key for each text, and send it with every attempt: a text goes out once for each key. */
  idempotencyKey: string;
}

/** Texts somebody from the office's number. */
export async function sendSms(text: OutgoingText): Promise<void> {
  await ask('twilio-sms', text, 'SMS send failed');
  changed(TEXTS);
}

/** Has the office's number call somebody. */
export async function makeCall(to: string, relatedProjectId?: string): Promise<void> {
  await ask('twilio-call', { to, relatedProjectId }, 'Call initiation failed');
}

async function ask(name: string, body: object, failure: string): Promise<void> {
  const { error } = await invokeEdgeFunction(name, { body });
  if (!error) return;
  const { context } = error as { context?: Response };
  if (!context?.status || isUnanswered(error)) throw new SmsNetworkError(messageOf(error), { cause: error });
  throw new SmsSendError(messageOf(error) || failure, context.status);
}

const BUCKET = 'sms-media';
const EXTENSIONS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'video/quicktime': 'mov',
  'video/3gpp': '3gp',
  'audio/mpeg': 'mp3',
};

/** A path for a picture in a text. Keep it with the text, so that another attempt finds the picture there. */
export function newMediaPath(mimeType: string): string {
  const extension = EXTENSIONS[mimeType] ?? mimeType.split('/')[1] ?? 'bin';
  const random = Math.random().toString(36).slice(2, 8).padEnd(6, '0');
  return `outbound/${Date.now()}_${random}.${extension}`;
}

/** Returns the address where the telephone service fetches the file. */
export async function uploadSmsMedia(
  uri: string,
  mimeType: string,
  path = newMediaPath(mimeType),
): Promise<SentMedia> {
  await uploadFile({ bucket: BUCKET, path, uri, mimeType });
  const { publicUrl } = getDataClient().storage.from(BUCKET).getPublicUrl(path).data;
  return { url: publicUrl, contentType: mimeType };
}
