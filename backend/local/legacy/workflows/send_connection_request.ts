import { FunctionFailure, textIn } from '../../../server/functions/call';
import { notify } from '../../../server/notify';
import type { WorkflowCall } from '../service';

/**
 * Tells a colleague that the caller has scanned their card. Once each has scanned the other's card, they can write to each
 * other.
 */
export default async function sendConnectionRequest({ body, caller, backend, asService }: WorkflowCall) {
  const asked = textIn(body, 'to_user');
  const { rows } = await asService((sql) =>
    sql.query<{ from_name: string; is_accepted: boolean; is_news: boolean }>(
      'select * from legacy.request_connection($1, $2)',
      [caller, asked],
    ),
  );
  const request = rows[0];
  if (!request) throw new FunctionFailure(404, "This person isn't on staff");
  const response = { is_accepted: request.is_accepted };
  if (!request.is_news) return { response };
  await notify(backend, {
    to: [asked],
    category: 'team',
    title: request.is_accepted ? 'You are connected' : 'Connection request',
    body: request.is_accepted
      ? `${request.from_name} has accepted. You can write to each other now.`
      : `${request.from_name} has scanned your Digital ID. Scan theirs to accept.`,
  });
  return { response };
}
