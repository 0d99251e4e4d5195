import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { notify } from '../server/notify';
import { activeUser } from './people/caller';

interface Reaction {
  name: string | null;
  type: string;
  reactor: string;
}

const REACTION = `
  select thread.name, thread.type, coalesce(reactor.display_name, 'Someone') as reactor
  from threads thread join thread_members mine on mine.thread_id = thread.id join chat_users reactor on reactor.id = mine.user_id
  join thread_members theirs on theirs.thread_id = thread.id and theirs.user_id = $3
  where thread.id = $1 and reactor.id = $2`;

/** Tells the author of a message that somebody reacted to it. */
export default async function sendReactionNotification(call: FunctionCall) {
  const { body, backend, asService } = call;
  const reactor = await activeUser(call);
  const threadId = textIn(body, 'threadId');
  const author = textIn(body, 'messageAuthorId');
  const emoji = textIn(body, 'emoji');
  const { rows } = await asService((sql) => sql.query<Reaction>(REACTION, [threadId, reactor, author]));
  const thread = rows[0];
  if (!thread) throw new FunctionFailure(403, 'Both must be members of the thread');

  const sent = await notify(backend, {
    to: [author],
    category: 'chat',
    title: `${thread.reactor} reacted`,
    body: `${emoji} to your message`,
    data: {
      type: 'reaction',
      threadId,
      threadName: thread.type === 'dm' ? thread.reactor : thread.name,
      threadType: thread.type,
      messageId: body.messageId,
      senderName: thread.reactor,
      emoji,
    },
  });
  return { sent };
}
