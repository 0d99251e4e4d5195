import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { notify } from '../server/notify';
import { activeUser } from './people/caller';

interface Reaction {
  thread_id: string;
  name: string | null;
  type: string;
  chart_id: string | null;
  author_id: string | null;
  reactor: string;
}

/** An author who has muted the thread, or left it, isn't told. */
const REACTION = `
  select thread.id as thread_id, thread.name, thread.type, chat.chart_of(thread.chart_id) as chart_id,
    author.user_id as author_id, coalesce(reactor.display_name, 'Someone') as reactor
  from message_reactions reaction
  join messages message on message.id = reaction.message_id
  join threads thread on thread.id = message.thread_id
  join chat_users reactor on reactor.id = reaction.user_id
  left join thread_members author on author.thread_id = thread.id and author.user_id = message.sender_id
    and not (author.muted and coalesce(author.muted_until > now(), true))
  where message.id = caller.uuid_in($1) and reactor.id = $2 and reaction.emoji = $3`;

/** Tells the author of a message that somebody reacted to it, once for each emoji. */
export default async function sendReactionNotification(call: FunctionCall) {
  const { body, backend, asService } = call;
  const reactor = await activeUser(call);
  const messageId = textIn(body, 'messageId');
  const emoji = textIn(body, 'emoji');
  const { reaction, isNew } = await asService(async (sql) => {
    const found = await sql.query<Reaction>(REACTION, [messageId, reactor, emoji]);
    const reaction = found.rows[0];
    if (!reaction) throw new FunctionFailure(403, 'There is no such reaction of yours');
    const announced = await sql.query(
      'insert into chat.announced_reactions values ($1, $2, $3) on conflict do nothing returning message_id',
      [messageId, reactor, emoji],
    );
    return { reaction, isNew: announced.rows.length > 0 };
  });
  if (!isNew || !reaction.author_id || reaction.author_id === reactor) return { sent: 0 };

  const { type, name } = reaction;
  const sent = await notify(backend, {
    to: [reaction.author_id],
    category: 'chat',
    title: `${reaction.reactor} reacted`,
    body: `${emoji} to your message`,
    data: {
      type: 'reaction',
      threadId: reaction.thread_id,
      // Other firms deliver pushes, so none names a patient's guardian.
      threadName: type === 'dm' ? reaction.reactor : type === 'chart_guardian' ? undefined : name,
      threadType: type,
      chartId: reaction.chart_id,
      messageId,
      senderName: reaction.reactor,
      emoji,
    },
  });
  return { sent };
}
