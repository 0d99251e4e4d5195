import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { notify } from '../server/notify';
import { activeUser } from './people/caller';

interface Thread {
  name: string | null;
  type: string;
  icon: string | null;
  chart_id: string | null;
  sender: string;
}

const THREAD = `
  select thread.name, thread.type, thread.icon, thread.chart_id, coalesce(sender.display_name, 'Someone') as sender
  from threads thread join thread_members on thread_id = thread.id join chat_users sender on sender.id = user_id
  where thread.id = $1 and sender.id = $2`;

/** Whoever is checked in gets every direct message, and a mute counts for more than any other choice. */
const LISTENERS = `
  select member.user_id
  from thread_members member
  join threads thread on thread.id = member.thread_id
  join chat_users reader on reader.id = member.user_id
  left join staff.people person on person.auth_user_id = member.user_id
  where thread.id = $1 and member.user_id <> $2 and not reader.disabled
    and not (member.muted and coalesce(member.muted_until > now(), true))
    and case
      when member.notification_pref = 'all' then true
      when thread.type = 'dm' then coalesce(person.notification_prefs ->> 'dm_alerts', 'instant') = 'instant'
        or exists (select from shifts where provider = person.bubble_user_id and clock_in is not null and clock_out is null)
      else case coalesce(person.notification_prefs ->> 'channel_alerts', 'mentions_only')
        when 'instant' then true
        when 'mentions_only' then $3 or member.user_id::text = any ($4) or ($5 and reader.user_level >= 6)
        else false
      end
    end`;

/** Tells the other members of a thread about a new message. */
export default async function sendMessageNotification(call: FunctionCall) {
  const { body, backend, asService } = call;
  const sender = await activeUser(call);
  const threadId = textIn(body, 'threadId');
  const text = textIn(body, 'messageText');
  const mentioned = Array.isArray(body.mentionedUserIds) ? body.mentionedUserIds.map(String) : [];

  const { thread, to } = await asService(async (sql) => {
    const found = await sql.query<Thread>(THREAD, [threadId, sender]);
    const listeners = await sql.query<{ user_id: string }>(LISTENERS, [
      threadId,
      sender,
      body.hasChannelMention === true,
      mentioned,
      body.notifyModerators === true,
    ]);
    return { thread: found.rows[0], to: listeners.rows.map((row) => row.user_id) };
  });
  if (!thread) throw new FunctionFailure(403, 'Only members of a thread write in it');

  const isDirect = thread.type === 'dm';
  const sent = await notify(backend, {
    to,
    category: 'chat',
    title: isDirect ? thread.sender : `${thread.sender} in ${thread.name}`,
    body: text,
    data: {
      type: 'chat_message',
      threadId,
      threadName: isDirect ? thread.sender : thread.name,
      threadType: thread.type,
      threadIcon: thread.icon,
      chartId: thread.chart_id,
      messageId: body.messageId,
      senderName: thread.sender,
      messageText: text,
    },
  });
  return { sent };
}
