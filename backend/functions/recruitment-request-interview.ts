import { createHash, randomBytes } from 'node:crypto';

import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { letterTo } from './recruitment/letters';
import { answerRecruiter } from './recruitment/recruiter';

interface Applicant {
  email: string;
  first_name: string | null;
}

/** More times than this are hard to choose from on an old phone. */
const MOST_TIMES = 50;

/** Mails an applicant a link to choose one of these times for an interview. It replaces any earlier link. */
export default function requestInterview(call: FunctionCall) {
  return answerRecruiter(call, async (sql) => {
    const candidateId = textIn(call.body, 'candidate_id');
    const slots = call.body.slot_ids;
    if (!Array.isArray(slots) || slots.length === 0) {
      throw new FunctionFailure(400, 'Pick one or more times to offer.');
    }
    if (slots.length > MOST_TIMES) throw new FunctionFailure(400, `Offer ${MOST_TIMES} times at most.`);
    const token = randomBytes(24).toString('base64url');
    await sql.query('select hiring.offer($1, $2, $3)', [candidateId, slots, hashOf(token)]);
    const { rows } = await sql.query<Applicant>(
      'select trim(email) as email, first_name from candidates where id = $1',
      [candidateId],
    );
    const link = new URL('/book-interview', call.backend.origin);
    link.searchParams.set('token', token);
    return [
      letterTo(
        rows[0]!,
        'Choose a time for your interview',
        'thank you for applying to Halvoric Event Medical. Please choose a time for your interview:',
        link.href,
      ),
    ];
  });
}

export const hashOf = (token: string): string => createHash('sha256').update(token).digest('hex');
