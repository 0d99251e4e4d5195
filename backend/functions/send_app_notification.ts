import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { isRecord } from '../server/json';
import { notify } from '../server/notify';
import type { Push } from '../server/push';
import { activeColleague } from './people/caller';
import { stillToTell } from './shifts/notices';

/** Notifies people in their notification centers and by push, unless they have chosen other ways. */
export default async function sendAppNotification(call: FunctionCall) {
  const { body, caller, backend } = call;
  const isFromServer = caller.role === 'service_role';
  if (!isFromServer) await activeColleague(call);
  const { recipients } = body;
  if (!Array.isArray(recipients) || !recipients.every((id) => typeof id === 'string')) {
    throw new FunctionFailure(400, 'recipients must be a list of ids');
  }
  const notice = {
    to: recipients,
    category: textIn(body, 'category'),
    title: textIn(body, 'title'),
    body: textIn(body, 'body'),
    data: isRecord(body.data) ? body.data : {},
  };
  if (!isFromServer) Object.assign(notice, await signed(call, notice));
  const to = await stillToTell(call, body);
  return { sent: to.length > 0 ? await notify(backend, { ...notice, to }) : 0 };
}

/**
 * The title and body as they may be sent. A notice that isn't the office's has its sender's name in it. Fails if the caller
 * may not send such a notice.
 */
async function signed(call: FunctionCall, { to, category, title, body, data }: Push) {
  const { rows } = await call.asCaller((sql) =>
    sql.query<Pick<Push, 'title' | 'body'>>('select * from caller.signed_notice($1, $2, $3, $4, $5)', [
      to,
      category,
      title,
      body,
      JSON.stringify(data),
    ]),
  );
  return rows[0]!;
}
