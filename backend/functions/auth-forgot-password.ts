import { addLink } from '../server/auth/links';
import { findUser } from '../server/auth/users';
import type { Sql } from '../server/database';
import { textIn, type FunctionCall } from '../server/functions/call';
import resetLegacyPassword from '../workflows/reset-pw';
import { passwordPage } from './people/passwordPage';

/** Mails a link to choose a new password. The answer is the same when nobody has the address. */
export default async function mailPasswordLink(call: FunctionCall) {
  const { body, backend, request } = call;
  const email = textIn(body, 'email').trim().toLowerCase();
  const token = await backend.database.asOwner(async (sql) => {
    const user = await findUser(sql, { email });
    return user && (await isKnown(sql, user.id)) ? addLink(sql, user, 'recovery') : undefined;
  });

  if (token) {
    backend.mailbox.send({ to: email, subject: 'Reset your password', link: passwordPage(request, token) });
  } else {
    // Who hasn't moved yet still signs in with the password of the older back end.
    await resetLegacyPassword(call);
  }
  return {};
}

/** Anybody can sign up with the address of somebody who hasn't moved yet. */
async function isKnown(sql: Sql, userId: string): Promise<boolean> {
  return (await sql.query('select from staff.people where auth_user_id = $1', [userId])).rows.length > 0;
}
