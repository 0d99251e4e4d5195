import type { Sql } from '../../server/functionBackend';
import { answerPerson, type Person } from '../../server/functions/answerPerson';
import { FunctionFailure, type FunctionCall } from '../../server/functions/call';
import { writeLetter } from '../../server/outside/letters';
import type { Mail } from '../../server/outside/outside';

/**
 * Does what a recruiter asks, and sends the letters that the work returns. With an idempotency key, a repeated request
 * does nothing; without one, the work must notice that it is done already. Recruiters read a refusal as it stands, so its
 * text is the whole answer.
 */
export async function answerRecruiter(
  call: FunctionCall,
  work: (sql: Sql, recruiter: Person) => Promise<(Mail | null)[]>,
) {
  try {
    return await answerPerson(call, async (sql, recruiter) => {
      await sql.query('select caller.must(hiring.recruits(p)) from staff.people p where id = $1', [
        recruiter.id,
      ]);
      for (const letter of await work(sql, recruiter)) if (letter) await writeLetter(sql, letter);
      return {};
    });
  } catch (error) {
    if (error instanceof FunctionFailure && typeof error.body !== 'string') {
      const { message } = error.body.error as { message: string };
      throw new FunctionFailure(error.status, { error: message });
    }
    throw error;
  }
}
