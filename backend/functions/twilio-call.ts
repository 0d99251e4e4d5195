import { textIn, type FunctionCall } from '../server/functions/call';
import { activeColleague } from './people/caller';

/** Calls a phone outside from the office's number. */
export default async function startCall(call: FunctionCall) {
  await activeColleague(call);
  const to = textIn(call.body, 'to');
  const project = typeof call.body.relatedProjectId === 'string' ? call.body.relatedProjectId : null;
  const { rows } = await call.asCaller((sql) =>
    sql.query<{ id: string; from: string | null }>(
      'select texting.call($1, $2) as id, (caller.person()).phone_e164 as "from"',
      [to, project],
    ),
  );
  const { id, from } = rows[0]!;
  await call.backend.outside.call({ id, from, to });
  return { success: true, id };
}
