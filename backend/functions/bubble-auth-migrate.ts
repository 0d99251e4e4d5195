import { addUser } from '../server/auth/users';
import { Refusal } from '../server/backend';
import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { userOfToken } from '../server/legacy/sessions';
import { removeStranger } from './people/strangers';

/** Gives somebody who has just signed in at the legacy back end a hosted account with the same password. */
export default async function migrateAccount({ body, backend }: FunctionCall) {
  const email = textIn(body, 'email').toLowerCase();
  const legacyUserId = textIn(body, 'bubble_user_id');
  const token = textIn(body, 'bubble_token');
  const password = textIn(body, 'new_password');

  return backend.database.asOwner(async (sql) => {
    const { rows } = await sql.query<{ auth_user_id: string | null }>(
      `select u.auth_user_id from legacy.accounts account join staff.people u on u.bubble_user_id = account.user_id
       where account.user_id = $1 and account.email = $2`,
      [legacyUserId, email],
    );
    const person = rows[0];
    if (!person || (await userOfToken(sql, token)) !== legacyUserId) {
      throw new FunctionFailure(401, 'The legacy sign-in does not belong to this account');
    }
    if (!person.auth_user_id) await removeStranger(sql, email);
    const account = person.auth_user_id
      ? undefined
      : await addUser(sql, { email, password, confirmed: true }).catch(refuse);
    if (!account) throw new FunctionFailure(409, 'The account exists already');
    await sql.query('update staff.people set auth_user_id = $1 where bubble_user_id = $2', [
      account.id,
      legacyUserId,
    ]);
    return { user_id: account.id };
  });
}

function refuse(error: unknown): never {
  throw error instanceof Refusal ? new FunctionFailure(400, error.message) : error;
}
