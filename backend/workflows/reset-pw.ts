import { textIn, type Call } from '../server/functions/call';
import { hashOf, newSecret } from '../server/legacy/sessions';

/**
 * Mails a link to choose a new password. The answer is the same if no account has the address, so it tells nothing about
 * accounts.
 */
export default async function resetPassword({ body, backend, asService }: Call<unknown>) {
  const email = textIn(body, 'email').trim().toLowerCase();
  const code = newSecret();
  const { rows } = await asService((sql) =>
    sql.query(
      `insert into legacy.password_resets (code_hash, user_id)
       select $1, user_id from legacy.accounts where email = $2 returning user_id`,
      [hashOf(code), email],
    ),
  );
  if (rows.length > 0) {
    const link = `${backend.origin}/api/1.1/wf/choose-password?code=${code}`;
    backend.mailbox.send({ to: email, subject: 'Reset your password', link });
  }
  return { response: {} };
}
