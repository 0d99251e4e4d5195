import { addLink } from '../server/auth/links';
import { findUser } from '../server/auth/users';
import type { Sql } from '../server/database';
import { textIn, type FunctionCall } from '../server/functions/call';
import resetLegacyPassword from '../workflows/reset-pw';
import { passwordPage } from './people/passwordPage';

/**
 * Mails a link to choose a new password. The answer is the same when no account has the address. A phone that got no answer
 * asks again with `is_again` and causes no second mail within a minute, as its link would end the first one's.
 */
export default async function mailPasswordLink(call: FunctionCall) {
  const { body, backend, request } = call;
  const email = textIn(body, 'email').trim().toLowerCase();
  if (body.is_again === true && (await backend.database.asOwner((sql) => isJustMailed(sql, email))))
    return {};
  const token = await backend.database.asOwner(async (sql) => {
    const user = await findUser(sql, { email });
    return user && (await isKnown(sql, user.id)) ? addLink(sql, user, 'recovery') : undefined;
  });

  if (token) {
    backend.mailbox.send({
      to: email,
      subject: 'Reset your password',
      link: passwordPage(request.headers.get('origin'), token),
    });
  } else {
    // People who haven't moved to the hosted service yet still sign in with their password at the legacy service.
    await resetLegacyPassword(call);
  }
  return {};
}

/**
 * Whether the account belongs to a person at the firm. Anybody can sign up with the address of somebody who hasn't moved to
 * the hosted service yet.
 */
async function isKnown(sql: Sql, userId: string): Promise<boolean> {
  return (await sql.query('select from staff.people where auth_user_id = $1', [userId])).rows.length > 0;
}

async function isJustMailed(sql: Sql, email: string): Promise<boolean> {
  const { rows } = await sql.query(
    `select 1 from auth.one_time_links link join auth.users account on account.id = link.user_id
     where account.email = $1 and link.type = 'recovery' and link.created_at > now() - interval '1 minute'
     union all
     select 1 from legacy.password_resets reset join legacy.accounts account using (user_id)
     where account.email = $1 and reset.expires_at > now() + interval '59 minutes'`,
    [email],
  );
  return rows.length > 0;
}
