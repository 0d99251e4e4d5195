import type { Sql } from '../server/functionBackend';
import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { cancelledLetter, findMeeting, letterTo, timeInWords, type Meeting } from './recruitment/letters';
import { answerRecruiter } from './recruitment/recruiter';

interface Applicant {
  email: string;
  first_name: string | null;
  is_told: boolean;
  /** Whether the same person has another application that is still open, or has led to a job. */
  has_other: boolean;
}

/** Rejects an applicant. If this cancels their interview, they get a mail even if the recruiter asked for none. */
export default function rejectCandidate(call: FunctionCall) {
  return answerRecruiter(call, async (sql) => {
    const id = textIn(call.body, 'candidate_id');
    const { rows } = await sql.query<Applicant>(
      `select trim(coalesce(email, '')) as email, first_name, rejection_email_sent_at is not null as is_told, exists (
         select from candidates other
         where other.id <> c.id and trim(other.email) <> '' and lower(trim(other.email)) = lower(trim(c.email))
           and other.status not in ('Rejected', 'Archived')
       ) as has_other
       from candidates c where id = $1 for no key update`,
      [id],
    );
    const applicant = rows[0];
    if (!applicant) throw new FunctionFailure(404, 'Candidate not found.');
    const isToBeTold = call.body.send_email === true && !applicant.is_told;
    if (isToBeTold && !applicant.email) {
      throw new FunctionFailure(400, 'There is no email address to write to. Reject without the email.');
    }
    const { cancelled, other } = await interviewsAhead(sql, id);
    await sql.query(
      `update candidates set status = 'Rejected',
         rejection_email_sent_at = case when $2 then now() else rejection_email_sent_at end
       where id = $1`,
      [id, isToBeTold],
    );
    if (isToBeTold) {
      await sql.query(`select hiring.record($1, 'email_sent')`, [id]);
      return [
        letterTo(
          applicant,
          'Your application to Halvoric Event Medical',
          rejectionText(applicant.has_other, cancelled, other),
        ),
      ];
    }
    return cancelled ? [cancelledLetter(cancelled)] : [];
  });
}

function rejectionText(hasOther: boolean, cancelled?: Meeting, other?: Meeting): string {
  return [
    `thank you for your interest in working with us. We can’t offer you ${hasOther || other ? 'this position' : 'a position at this time'}.`,
    cancelled && `Your interview on ${timeInWords(cancelled)} is cancelled.`,
    other
      ? `Your interview on ${timeInWords(other)} for your other application is still on.`
      : hasOther
        ? 'This doesn’t affect your other application.'
        : 'We wish you all the best.',
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * The coming interviews that a rejection has to mention: the one of this application, which is cancelled, and the next one
 * of another application by the same person. Some recruiters record "rejected" as an interview's outcome before it takes
 * place. It counts as cancelled too, unless the applicant was already rejected.
 */
async function interviewsAhead(
  sql: Sql,
  candidateId: string,
): Promise<{ cancelled?: Meeting; other?: Meeting }> {
  const { rows } = await sql.query<{ id: string; is_other: boolean }>(
    `select i.id, i.candidate_id <> $1 as is_other from interviews i
     join interview_slots s on s.id = i.slot_id join candidates c on c.id = i.candidate_id
     where (i.status = 'scheduled' or i.outcome = 'rejected' and c.id = $1 and c.status <> 'Rejected')
       and s.start_time > now() and (c.id = $1 or trim(c.email) <> ''
       and lower(trim(c.email)) = (select lower(trim(email)) from candidates where id = $1))
     order by s.start_time`,
    [candidateId],
  );
  const find = async (isOther: boolean) => {
    const row = rows.find(({ is_other }) => is_other === isOther);
    return row && findMeeting(sql, row.id);
  };
  return { cancelled: await find(false), other: await find(true) };
}
