import type { Sql } from '../../server/database';
import { answerPerson, type Person } from '../../server/functions/answerPerson';
import { FunctionFailure, type FunctionCall } from '../../server/functions/call';
import type { Mail } from '../../server/mailbox';

export type Letter = Omit<Mail, 'sentAt'>;

/**
 * Does what a recruiter asks, then sends the letters that the work has returned. With an idempotency key, a repeated request
 * does nothing; without one, the work must notice that it is done already. Recruiters read a refusal as it stands, so its
 * text is the whole answer.
 */
export async function answerRecruiter(
  call: FunctionCall,
  work: (sql: Sql, recruiter: Person) => Promise<(Letter | null)[]>,
) {
  const letters: (Letter | null)[] = [];
  try {
    const answer = await answerPerson(call, async (sql, recruiter) => {
      await sql.query('select caller.must(hiring.recruits(p)) from staff.people p where id = $1', [
        recruiter.id,
      ]);
      letters.push(...(await work(sql, recruiter)));
      return {};
    });
    for (const letter of letters) if (letter) call.backend.mailbox.send(letter);
    return answer;
  } catch (error) {
    if (error instanceof FunctionFailure && typeof error.body !== 'string') {
      const { message } = error.body.error as { message: string };
      throw new FunctionFailure(error.status, { error: message });
    }
    throw error;
  }
}
