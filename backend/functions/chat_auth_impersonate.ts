import { randomUUID } from 'node:crypto';

import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { activeColleague } from './people/caller';

const TOKEN_SECONDS = 3600;
const ADMINISTRATOR_LEVEL = 10;

interface Person {
  auth_user_id: string | null;
  bubble_user_id: string;
  full_name: string | null;
  user_level: number | null;
  email: string | null;
}

/** Lets an administrator see the app as somebody else. The token that they get for this can't be renewed. */
export default async function grantImpersonation(call: FunctionCall) {
  const administratorId = await activeColleague(call);
  const legacyUserId = textIn(call.body, 'targetBubbleUserId');

  const person = await call.asCaller(async (sql) => {
    const { rows: callers } = await sql.query<{ level: number | null }>(
      'select (caller.person()).user_level as level',
    );
    if ((callers[0]?.level ?? 0) < ADMINISTRATOR_LEVEL) {
      throw new FunctionFailure(403, 'Only administrators can view the app as somebody else.');
    }
    const { rows } = await sql.query<Person>(
      `select auth_user_id, bubble_user_id, full_name, user_level, email from users where bubble_user_id = $1`,
      [legacyUserId],
    );
    return rows[0];
  });
  if (!person) throw new FunctionFailure(404, 'This user no longer exists.');
  if (!person.auth_user_id) throw new FunctionFailure(409, 'This user has not signed in to the new app yet.');

  // The server records who sees the app as whom. Which screens they open is reported by the app.
  await call.asService((sql) =>
    sql.query(
      `insert into client_events (client, event, occurred_at, trace_id, entity_type, entity_id, auth_user_id)
       values ('server', 'impersonation', now(), gen_random_uuid(), 'users', $1, $2)`,
      [person.auth_user_id, administratorId],
    ),
  );
  return {
    access_token: call.backend.tokens.sign(
      {
        iss: `${call.backend.project}/auth/v1`,
        sub: person.auth_user_id,
        aud: 'authenticated',
        role: 'authenticated',
        email: person.email,
        act: { sub: administratorId },
        // The sign-in service lets a token without a session change the account, and refuses one whose session doesn't exist.
        session_id: randomUUID(),
      },
      TOKEN_SECONDS,
    ),
    expires_in: TOKEN_SECONDS,
    chat_user_id: person.auth_user_id,
    bubble_user_id: person.bubble_user_id,
    display_name: person.full_name,
    user_level: person.user_level,
    email: person.email,
  };
}
