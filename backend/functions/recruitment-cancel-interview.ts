import { textIn, type FunctionCall } from '../server/functions/call';
import { cancelledLetter, findMeeting } from './recruitment/letters';
import { answerRecruiter } from './recruitment/recruiter';

/** Cancels an interview, tells the applicant, and frees its time for others. */
export default function cancelInterview(call: FunctionCall) {
  return answerRecruiter(call, async (sql) => {
    const id = textIn(call.body, 'interview_id');
    const reason = typeof call.body.reason === 'string' ? call.body.reason : '';
    const { rows } = await sql.query<{ done: boolean }>('select hiring.cancel($1, $2) as done', [id, reason]);
    return rows[0]!.done ? [cancelledLetter(await findMeeting(sql, id), reason)] : [];
  });
}
