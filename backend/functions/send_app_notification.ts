import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { isRecord } from '../server/json';
import { notify } from '../server/notify';

/** Tells people something, by a line in their notification centre and a push. */
export default async function sendAppNotification(call: FunctionCall) {
  const { body, caller, backend } = call;
  if (caller.role === 'anon') throw new FunctionFailure(401, 'Sign in first');
  const { recipients, data } = body;
  if (!Array.isArray(recipients) || !recipients.every((id) => typeof id === 'string')) {
    throw new FunctionFailure(400, 'recipients must be a list of ids');
  }
  const sent = await notify(backend, {
    to: recipients,
    category: textIn(body, 'category'),
    title: textIn(body, 'title'),
    body: textIn(body, 'body'),
    data: isRecord(data) ? data : {},
  });
  return { sent };
}
