import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { isRecord } from '../server/json';
import { activeColleague } from './people/caller';

interface SentText {
  id: string;
  channel_tag: string | null;
  is_new: boolean;
}

const DELIVERED = "update communication_logs set status = 'delivered' where id = $1";

/** Texts a phone outside, once for each idempotency key. In a team's channel, the text begins with the team's short name. */
export default async function sendText(call: FunctionCall) {
  await activeColleague(call);
  const { body, backend } = call;
  const to = textIn(body, 'to');
  const message = textOr(body.message, '');
  const media = mediaIn(body.mediaUrls, backend.project);
  const sent = await call.asCaller(async (sql) => {
    const { rows } = await sql.query<SentText>('select * from texting.send($1, $2, $3, $4, $5, $6)', [
      to,
      message,
      textOr(body.channelTag, null),
      textOr(body.relatedProjectId, null),
      textOr(body.idempotencyKey, null),
      JSON.stringify(media),
    ]);
    const { id, channel_tag, is_new } = rows[0]!;
    if (!is_new) return { id };
    const text = [channel_tag && `[${channel_tag}]`, message.trim()].filter(Boolean).join(' ');
    const pictures = media.map(({ url }) => url);
    // The text is sent within the transaction. If it is refused, nothing is stored, and its writer can send it again.
    return { id, state: await backend.outside.text({ id, to, text, pictures }) };
  });
  if (sent.state === 'delivered') await call.asService((sql) => sql.query(DELIVERED, [sent.id]));
  return { success: true, id: sent.id };
}

function textOr<Other>(value: unknown, other: Other): string | Other {
  return typeof value === 'string' && value !== '' ? value : other;
}

/** Pictures lie in the project's storage, but the phone may know it by another address. */
function mediaIn(value: unknown, project: string): { url: string; contentType: string }[] {
  if (value === undefined || value === null) return [];
  const isList =
    Array.isArray(value) && value.every((file) => isRecord(file) && typeof file.url === 'string');
  if (!isList) throw new FunctionFailure(400, 'mediaUrls must be a list of addresses');
  return (value as { url: string; contentType: string }[]).map((file) => ({
    ...file,
    url: project + file.url.replace(/^.*?(?=\/storage\/)/, ''),
  }));
}
