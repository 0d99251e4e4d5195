import type { Sql } from '../server/database';
import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { cancelledLetter, findMeeting, letterTo } from './recruitment/letters';
import { answerRecruiter } from './recruitment/recruiter';

interface Applicant {
  email: string;
  first_name: string | null;
  is_told: boolean;
}

/** Rejects an applicant, with a mail or without. Whoever expects to be interviewed hears in any case that they aren't. */
export default function rejectCandidate(call: FunctionCall) {
  return answerRecruiter(call, async (sql) => {
    const id = textIn(call.body, 'candidate_id');
    const { rows } = await sql.query<Applicant>(
      `select trim(coalesce(email, '')) as email, first_name, rejection_email_sent_at is not null as is_told
       from candidates where id = $1 for no key update`,
      [id],
    );
    const applicant = rows[0];
    if (!applicant) throw new FunctionFailure(404, 'Candidate not found.');
    const isToBeTold = call.body.send_email === true && !applicant.is_told;
    if (isToBeTold && !applicant.email) {
      throw new FunctionFailure(400, 'There is no email address to write to. Reject without the email.');
    }
    const ahead = await interviewAhead(sql, id);
    await sql.query(
      `update candidates set status = 'Rejected',
         rejection_email_sent_at = case when $2 then now() else rejection_email_sent_at end
       where id = $1`,
      [id, isToBeTold],
    );
    if (isToBeTold) {
      await sql.query(`select hiring.record($1, 'email_sent')`, [id]);
      return [letterTo(applicant, 'Your application to Halvoric Event Medical', REJECTION)];
    }
    return ahead ? [cancelledLetter(await findMeeting(sql, ahead))] : [];
  });
}

const REJECTION =
  'thank you for your interest in working with us. We can’t offer you a position at this time, and any ' +
  'scheduled interview is cancelled. We wish you all the best.';

async function interviewAhead(sql: Sql, candidateId: string): Promise<string | undefined> {
  const { rows } = await sql.query<{ id: string }>(
    `select i.id from interviews i join interview_slots s on s.id = i.slot_id
     where i.candidate_id = $1 and i.status = 'scheduled' and s.start_time > now()`,
    [candidateId],
  );
  return rows[0]?.id;
}
