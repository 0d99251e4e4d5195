import type { Sql } from '../server/functionBackend';
import { textIn, type FunctionCall } from '../server/functions/call';
import { writeLetter } from '../server/outside/letters';
import { passwordToken } from './people/accounts';
import { runLegacyWorkflow } from './people/legacy';
import { passwordPage } from './people/passwordPage';

/** The longest that a mail address can be. */
const LONGEST = 320;

/**
 * Mails a link to choose a new password, once a minute for each address: anybody can ask for it, and each link ends the one
 * before. The answer is the same when no account has the address.
 */
export default async function mailPasswordLink(call: FunctionCall) {
  const { body, asService } = call;
  const email = textIn(body, 'email').trim().toLowerCase().slice(0, LONGEST);
  if (!(await asService((sql) => isFirstInMinute(sql, email)))) return {};
  try {
    await mailTo(email, call);
  } catch (error) {
    await asService((sql) => sql.query('delete from letters.password_links where email = $1', [email]));
    throw error;
  }
  return {};
}

async function isFirstInMinute(sql: Sql, email: string): Promise<boolean> {
  await sql.query("delete from letters.password_links where asked_at < now() - interval '1 minute'");
  const { rows } = await sql.query(
    'insert into letters.password_links (email) values ($1) on conflict do nothing returning email',
    [email],
  );
  return rows.length > 0;
}

async function mailTo(email: string, call: FunctionCall): Promise<void> {
  const { backend, asService } = call;
  if (!(await backend.database.asOwner((sql) => isKnown(sql, email)))) {
    // People who haven't moved to the hosted service yet still sign in with their password at the legacy service.
    if (backend.legacy) await runLegacyWorkflow(backend, 'reset-pw', { email });
    return;
  }
  const link = passwordPage(call, await passwordToken(backend, email));
  await asService((sql) => writeLetter(sql, { to: email, subject: 'Reset your password', link }));
}

/**
 * Whether the account with this address belongs to a person at the firm. Anybody can sign up with the address of somebody who
 * hasn't moved to the hosted service yet.
 */
async function isKnown(sql: Sql, email: string): Promise<boolean> {
  const { rows } = await sql.query(
    'select from staff.people person join auth.users account on account.id = person.auth_user_id where account.email = $1',
    [email],
  );
  return rows.length > 0;
}
