import { textIn, type FunctionCall } from '../server/functions/call';
import { activeColleague } from './people/caller';

/** Calls a phone outside from the office's number. */
export default async function startCall(call: FunctionCall) {
  await activeColleague(call);
  const to = textIn(call.body, 'to');
  const project = typeof call.body.relatedProjectId === 'string' ? call.body.relatedProjectId : null;
  const { rows } = await call.asCaller((sql) =>
    sql.query<{ id: string }>('select texting.call($1, $2) as id', [to, project]),
  );
  call.backend.mailbox.send({ to, subject: 'The office calls.' });
  return { success: true, id: rows[0]!.id };
}
