import { FunctionFailure, textIn } from '../../../server/functions/call';
import type { PublicWorkflowCall } from '../service';
import { startSession } from '../sessions';

export const isPublic = true;

export default async function login({ body, asService }: PublicWorkflowCall) {
  const email = textIn(body, 'email').trim().toLowerCase();
  const password = textIn(body, 'password');
  return asService(async (sql) => {
    // The check takes as long for an unknown address as for a known one, so its duration doesn't tell which addresses have
    // accounts.
    const { rows } = await sql.query<{ user_id: string }>(
      `select account.user_id from (values ($1)) as typed (email) left join legacy.accounts account using (email)
       where extensions.crypt($2, coalesce(account.encrypted_password, extensions.gen_salt('bf', 6))) = account.encrypted_password`,
      [email, password],
    );
    const userId = rows[0]?.user_id;
    if (!userId) throw new FunctionFailure(401, 'The email or the password is wrong');
    const { token, expires } = await startSession(sql, userId);
    return { response: { token, user_id: userId, expires } };
  });
}
