import { isDatabaseFault } from '../databaseFault';
import type { Sql } from '../functionBackend';
import { FunctionFailure, signedInUser, type FunctionCall } from './call';

export interface Person {
  id: string;
  bubble_user_id: string | null;
  p_scheduling: boolean;
  p_event_ops: boolean;
  p_time_review: boolean;
  user_level: number;
}

type Answer = Record<string, unknown>;

/** Ends the call, and undoes its work, with a code that the app can act on and a sentence that it can show. */
export function refuse(code: string, message: string, details: Answer = {}, status = 409): never {
  throw new FunctionFailure(status, { ok: false, error: { code, message, ...details } });
}

/**
 * Does what the caller asks, all of it or nothing, and answers `{ ok: true, ... }`. When the same idempotency key comes
 * again, nothing is done and the first answer is given once more.
 */
export async function answerPerson(
  call: FunctionCall,
  work: (sql: Sql, person: Person) => Promise<Answer>,
): Promise<Answer> {
  try {
    const person = await findPerson(call);
    return await call.asService(async (sql) => {
      // The history names the caller as the one who made the changes.
      await sql.query("select set_config('activity.actor', $1, true)", [person.id]);
      return answerOnce(sql, person, call, async () => {
        await sql.query("select activity.start('edge_action', $1)", [nameOf(call)]);
        return { ok: true, ...(await work(sql, person)) };
      });
    });
  } catch (error) {
    if (error instanceof FunctionFailure && typeof error.body === 'string') {
      refuse('invalid_request', error.body, {}, error.status);
    }
    // Errors that our own database functions raise have texts for people.
    if (isDatabaseFault(error) && error.code === 'P0001') refuse('refused', error.message);
    throw error;
  }
}

async function findPerson(call: FunctionCall): Promise<Person> {
  signedInUser(call);
  const { rows } = await call.asCaller((sql) =>
    sql.query<Person>('select * from caller.person() where id is not null'),
  );
  return rows[0] ?? refuse('no_profile', 'Your account has no active profile.', {}, 403);
}

async function answerOnce(
  sql: Sql,
  person: Person,
  call: FunctionCall,
  work: () => Promise<Answer>,
): Promise<Answer> {
  const { idempotency_key: key } = call.body;
  if (typeof key !== 'string' || key === '') return work();
  const name = nameOf(call);
  // The row is added before the work begins, so a second request with the same key waits until the first one ends.
  const { affectedRows } = await sql.query(
    'insert into functions.answered_requests (person, function, key) values ($1, $2, $3) on conflict do nothing',
    [person.id, name, key],
  );
  if (affectedRows === 0) {
    const { rows } = await sql.query<{ answer: Answer }>(
      'select answer from functions.answered_requests where person = $1 and function = $2 and key = $3',
      [person.id, name, key],
    );
    return { ...rows[0]!.answer, dedup: true };
  }
  const answer = await work();
  await sql.query(
    'update functions.answered_requests set answer = $4 where person = $1 and function = $2 and key = $3',
    [person.id, name, key, JSON.stringify(answer)],
  );
  return answer;
}

const nameOf = ({ request }: FunctionCall) => new URL(request.url).pathname.split('/').at(-1);
