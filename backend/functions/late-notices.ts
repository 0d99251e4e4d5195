import type { FunctionCall } from '../server/functions/call';
import { oneByOne } from '../server/functions/oneByOne';
import { announce } from './chat/announce';
import { sendNotice, type PreparedNotice } from './shifts/notices';

export const everyMinute = true;

/** Messages to guardians that no phone has had texted within a minute. */
const LATE_TEXTS = `
  select message.id, message.sender_id as writer
  from threads thread join messages message on message.thread_id = thread.id
  where thread.type = 'chart_guardian' and thread.updated_at > now() - interval '1 day'
    and message.sender_id is not null and not message.is_deleted
    and message.created_at < now() - interval '1 minute'
    and not exists (select from chat.announced_messages where message_id = message.id)
  order by message.created_at`;

/**
 * Sends the notices, and the texts to guardians, that no colleague's phone has sent within a minute, and the pushes that the
 * push service couldn't take.
 */
export default async function lateNotices(call: FunctionCall) {
  const { asService } = call;
  const { rows } = await asService((sql) =>
    sql.query<{ notice: PreparedNotice }>('select notice from market.take_late_notices() notice'),
  );
  await oneByOne(rows, ({ notice }) => sendNotice(call, notice));

  const texts = await asService((sql) => sql.query<{ id: string; writer: string }>(LATE_TEXTS));
  await oneByOne(texts.rows, ({ id, writer }) => announce(call, id, writer));
  await asService((sql) => sql.query('select phones.heed_answers()'));
  return { told: rows.length };
}
