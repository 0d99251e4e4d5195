import { textIn } from '../../../server/functions/call';
import { writeLetter } from '../../../server/outside/letters';
import type { PublicWorkflowCall } from '../service';
import { hashOf, newSecret } from '../sessions';

export const isPublic = true;

/**
 * Mails a link to choose a new password. The answer is the same if no account has the address, so it tells nothing about
 * accounts.
 */
export default async function resetPassword({ body, backend, asService }: PublicWorkflowCall) {
  const email = textIn(body, 'email').trim().toLowerCase();
  const code = newSecret();
  await asService(async (sql) => {
    const { rows } = await sql.query(
      `insert into legacy.password_resets (code_hash, user_id)
       select $1, user_id from legacy.accounts where email = $2 returning user_id`,
      [hashOf(code), email],
    );
    const link = `${backend.legacy}/choose-password?code=${code}`;
    if (rows.length > 0) await writeLetter(sql, { to: email, subject: 'Reset your password', link });
  });
  return { response: {} };
}
