import { textIn, type FunctionCall } from '../server/functions/call';
import { bookedLetter, findMeeting } from './recruitment/letters';
import { answerRecruiter } from './recruitment/recruiter';

/** Books a free time for an applicant, and tells them. */
export default function scheduleInterview(call: FunctionCall) {
  return answerRecruiter(call, async (sql) => {
    const { rows } = await sql.query<{ id: string | null }>('select hiring.book($1, $2) as id', [
      textIn(call.body, 'candidate_id'),
      textIn(call.body, 'slot_id'),
    ]);
    const { id } = rows[0]!;
    return id ? [bookedLetter(await findMeeting(sql, id))] : [];
  });
}
