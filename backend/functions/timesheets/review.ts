import { isDatabaseFault } from '../../server/databaseFault';
import type { Sql } from '../../server/functionBackend';
import { refuse } from '../../server/functions/answerPerson';
import { FunctionFailure, signedInUser, type FunctionCall } from '../../server/functions/call';

type Answer = Record<string, unknown>;

/** Runs a reviewer's work with their own rights, and answers a refusal in the form that the app expects. */
export async function answerReviewer(
  call: FunctionCall,
  work: (sql: Sql) => Promise<Answer>,
): Promise<Answer> {
  try {
    signedInUser(call);
    return await call.asCaller(async (sql) => {
      await sql.query('select hours.must_review()');
      return { ok: true, ...(await work(sql)) };
    });
  } catch (error) {
    if (error instanceof FunctionFailure && typeof error.body === 'string') {
      refuse('invalid_request', error.body, {}, error.status);
    }
    if (isDatabaseFault(error)) {
      if (error.code === '42501') refuse('not_allowed', error.message, {}, 403);
      if (/^(22|P0)/.test(error.code)) refuse('refused', error.message);
    }
    throw error;
  }
}
