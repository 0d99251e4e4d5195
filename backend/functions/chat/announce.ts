import type { FunctionBackend, Sql } from '../../server/functionBackend';
import { FunctionFailure, type FunctionCall } from '../../server/functions/call';
import { notify } from '../../server/notify';
import type { Outside, Text } from '../../server/outside/outside';
import { sendPush } from '../../server/push';

interface Message {
  thread_id: string;
  name: string | null;
  type: string;
  icon: string | null;
  chart_id: string | null;
  sender: string;
  text: string;
  is_stale: boolean;
}

/** The people whom the writer mentions. */
interface Called {
  people?: string[];
  isWholeChannel?: boolean;
  areModerators?: boolean;
}

const MESSAGE = `
  select thread.id as thread_id, thread.name, thread.type, thread.icon, chat.chart_of(thread.chart_id) as chart_id,
    coalesce(sender.display_name, 'Someone') as sender, coalesce(nullif(message.text, ''), 'Sent a file') as text,
    message.created_at < now() - interval '1 hour' as is_stale
  from messages message
  join threads thread on thread.id = message.thread_id
  join chat_users sender on sender.id = message.sender_id
  where message.id = caller.uuid_in($1) and sender.id = $2 and not message.is_deleted`;

/**
 * Who gets a push for a message. Conversations about a patient count like direct messages. People who are checked in get all
 * of both. A mute overrides every other choice. In a group, messages by its admins and managers count as mentions, and a
 * message can mention them all.
 */
const LISTENERS = `
  select member.user_id
  from messages message
  join threads thread on thread.id = message.thread_id
  join chat_users sender on sender.id = message.sender_id
  left join thread_members writer on writer.thread_id = thread.id and writer.user_id = sender.id
  left join messages answered on answered.id = message.reply_to_id
  join thread_members member on member.thread_id = thread.id and member.user_id <> sender.id
  join chat_users reader on reader.id = member.user_id
  left join staff.people person on person.auth_user_id = member.user_id
  where message.id = caller.uuid_in($1) and not reader.disabled
    and not (member.muted and coalesce(member.muted_until > now(), true))
    and case
      when member.notification_pref = 'all' then true
      when thread.type in ('dm', 'chart', 'chart_guardian') then
        coalesce(person.notification_prefs ->> 'dm_alerts', 'instant') = 'instant'
        or exists (select from shifts where provider = person.bubble_user_id and clock_in is not null and clock_out is null)
      else case coalesce(person.notification_prefs ->> 'channel_alerts', 'mentions_only')
        when 'instant' then true
        when 'mentions_only' then ($2 or message.text ~* '(^|\\s)@channel\\M') and sender.user_level >= 3
          or member.user_id::text = any ($3) or member.user_id = answered.sender_id
          or writer.role = 'admin' or sender.user_level >= 6
          or ($4 and (member.role = 'admin' or reader.user_level >= 6))
        else false
      end
    end
    and coalesce(member.last_read_at < message.created_at, true)`;

/**
 * Notifies members of a thread of a message, and texts it to a patient's guardian. This happens once, however often it is
 * requested. Returns to how many devices the message was pushed.
 */
export async function announce(
  { backend, asService }: FunctionCall,
  messageId: string,
  writer: string,
  { people = [], isWholeChannel = false, areModerators = false }: Called = {},
): Promise<number> {
  const { message, to } = await asService(async (sql) => {
    const found = await sql.query<Message>(MESSAGE, [messageId, writer]);
    const message = found.rows[0];
    if (!message) throw new FunctionFailure(403, 'Only the writer announces a message');
    const announced = await sql.query(
      'insert into chat.announced_messages values ($1) on conflict do nothing returning message_id',
      [messageId],
    );
    if (announced.rows.length === 0) return { message, to: [] };
    if (message.type === 'chart_guardian') await textGuardian(sql, backend, message, messageId);
    const listeners = await sql.query<{ user_id: string }>(LISTENERS, [
      messageId,
      isWholeChannel,
      people,
      areModerators,
    ]);
    return { message, to: listeners.rows.map((row) => row.user_id) };
  });

  const { sender, name, type, chart_id: chartId } = message;
  const isDirect = type === 'dm';
  const notice = {
    to,
    category: 'chat',
    data: {
      type: 'chat_message',
      threadId: message.thread_id,
      // Other firms deliver pushes, so none names a patient's guardian.
      threadName: isDirect ? sender : type === 'chart_guardian' ? undefined : name,
      threadType: type,
      threadIcon: message.icon,
      chartId,
      messageId,
      senderName: sender,
    },
  };
  if (type === 'chart' || type === 'chart_guardian') {
    // The writer's phone adds messages about a patient to the notification centers. Lock screens show this text, and other
    // firms deliver the push, so it must say nothing about the patient.
    const title = type === 'chart' ? sender : `${sender} to the guardian`;
    return sendPush(backend, { ...notice, title, body: 'New message about a patient' });
  }
  return notify(backend, {
    ...notice,
    title: isDirect ? sender : `${sender} in ${name}`,
    body: message.text,
    data: { ...notice.data, messageText: message.text },
  });
}

/**
 * Texts a message to the guardian, or tells the care team that the guardian didn't get it. This runs in the transaction that
 * marks the message as announced: if it fails, `late-notices` tries again each minute, for an hour.
 */
async function textGuardian(
  sql: Sql,
  { outside }: FunctionBackend,
  { thread_id, text, is_stale }: Message,
  messageId: string,
): Promise<void> {
  const { rows } = await sql.query<{ phone: string | null }>('select texting.guardian_phone($1) as phone', [
    thread_id,
  ]);
  const { phone } = rows[0]!;
  const isSent = phone && !is_stale && (await isTaken(outside, { id: messageId, to: phone, text }));
  if (isSent) {
    await sql.query('update chat.announced_messages set phone = $2 where message_id = $1', [
      messageId,
      phone,
    ]);
  } else {
    await sql.query('select texting.say_not_texted($1)', [messageId]);
  }
}

/** Also false if the telephone service doesn't answer: the care team then calls the guardian. */
async function isTaken(outside: Outside, text: Text): Promise<boolean> {
  try {
    await outside.text(text);
    return true;
  } catch (error) {
    if (error instanceof FunctionFailure) return false;
    throw error;
  }
}
