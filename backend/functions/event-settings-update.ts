import { answerPerson, refuse } from '../server/functions/answerPerson';
import { FunctionFailure, signedInUser, type FunctionCall } from '../server/functions/call';
import { isRecord } from '../server/json';
import { preparedNotices, sendPrepared, type PreparedNotice } from './shifts/notices';

const REFUSED = 'P0001';
const CHANGED = 'PT409';

/**
 * Changes settings of one event, records who changed what, and notifies people who would otherwise go to the wrong place.
 */
export default async function eventSettingsUpdate(call: FunctionCall) {
  let notices: PreparedNotice[] = [];
  const answer = await answerPerson(call, async (sql, person) => {
    const runsEvents = person.p_scheduling || person.p_event_ops || person.user_level >= 3;
    if (!runsEvents) refuse('forbidden', "You can't change this event.", {}, 200);
    const { event_bubble_id: event, patch, as_read: asRead, client_event_time: at } = call.body;
    if (typeof event !== 'string' || !isRecord(patch)) {
      throw new FunctionFailure(400, 'event_bubble_id and patch are required');
    }
    if (asRead !== undefined && !isRecord(asRead))
      throw new FunctionFailure(400, 'as_read must hold columns');
    const time = typeof at === 'string' && !Number.isNaN(Date.parse(at)) ? at : null;
    try {
      await sql.query('select scheduling.change_event($1, $2, $3, $4, $5)', [
        event,
        JSON.stringify(patch),
        signedInUser(call),
        time,
        asRead ? JSON.stringify(asRead) : null,
      ]);
    } catch (error) {
      const { code, message } = error as { code?: string; message: string };
      if (code === REFUSED) refuse('refused', message);
      if (code === CHANGED) refuse('changed', message);
      throw error;
    }
    notices = await preparedNotices(sql);
    return {};
  });
  await sendPrepared(call, notices);
  return answer;
}
