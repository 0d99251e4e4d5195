import { textIn, type FunctionCall } from '../server/functions/call';
import { announce } from './chat/announce';
import { activeUser } from './people/caller';

/**
 * Notifies people of a message. The writer's phone asks for this as soon as the message is stored, and again when it got no
 * answer.
 */
export default async function sendMessageNotification(call: FunctionCall) {
  const { body } = call;
  const writer = await activeUser(call);
  const sent = await announce(call, textIn(body, 'messageId'), writer, {
    people: Array.isArray(body.mentionedUserIds) ? body.mentionedUserIds.map(String) : [],
    isWholeChannel: body.hasChannelMention === true,
    areModerators: body.notifyModerators === true,
  });
  return { sent };
}
