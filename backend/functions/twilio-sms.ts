import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { isRecord } from '../server/json';
import { activeColleague } from './people/caller';

interface SentText {
  id: string;
  channel_tag: string | null;
  is_new: boolean;
}

/** Sends a text to a phone outside, once for each key. Its receiver sees from which team it comes. */
export default async function sendText(call: FunctionCall) {
  await activeColleague(call);
  const { body, backend } = call;
  const to = textIn(body, 'to');
  const message = textOr(body.message, '');
  const media = mediaIn(body.mediaUrls, backend.origin);
  const { rows } = await call.asCaller((sql) =>
    sql.query<SentText>('select * from texting.send($1, $2, $3, $4, $5, $6)', [
      to,
      message,
      textOr(body.channelTag, null),
      textOr(body.relatedProjectId, null),
      textOr(body.idempotencyKey, null),
      JSON.stringify(media),
    ]),
  );
  const sent = rows[0]!;
  if (sent.is_new) {
    const pictures = media.map(({ url }) => url).join('\n');
    const subject = [sent.channel_tag && `[${sent.channel_tag}]`, message.trim()].filter(Boolean).join(' ');
    backend.mailbox.send({ to, subject, ...(pictures && { text: pictures }) });
  }
  return { success: true, id: sent.id };
}

function textOr<Other>(value: unknown, other: Other): string | Other {
  return typeof value === 'string' && value !== '' ? value : other;
}

/** Pictures lie in our storage, whatever address the phone has for it. */
function mediaIn(value: unknown, origin: string): { url: string; contentType: string }[] {
  if (value === undefined || value === null) return [];
  const isList =
    Array.isArray(value) && value.every((file) => isRecord(file) && typeof file.url === 'string');
  if (!isList) throw new FunctionFailure(400, 'mediaUrls must be a list of addresses');
  return (value as { url: string; contentType: string }[]).map((file) => ({
    ...file,
    url: origin + file.url.replace(/^.*?(?=\/storage\/)/, ''),
  }));
}
