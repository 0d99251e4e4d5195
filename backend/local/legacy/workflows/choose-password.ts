import { FunctionFailure, textIn } from '../../../server/functions/call';
import type { PublicWorkflowCall } from '../service';
import { hashOf } from '../sessions';

export const isPublic = true;

const FORM = `<form method="post">
  <label>New password <input type="password" name="password" minlength="6" autocomplete="new-password" required></label>
  <button>Save</button>
</form>`;

/** The page that the mail for a forgotten password links to, and the answer to its form. */
export default async function choosePassword({ body, request, asService }: PublicWorkflowCall) {
  if (request.method === 'GET') return page(FORM);

  const code = textIn(body, 'code');
  const password = textIn(body, 'password');
  if (password.length < 6) throw new FunctionFailure(400, 'The password needs at least 6 characters');
  await asService(async (sql) => {
    const { rows } = await sql.query<{ user_id: string }>(
      'delete from legacy.password_resets where code_hash = $1 and expires_at > now() returning user_id',
      [hashOf(code)],
    );
    const userId = rows[0]?.user_id;
    if (!userId) throw new FunctionFailure(400, 'This link has been used or has expired');
    await sql.query(
      `update legacy.accounts set encrypted_password = extensions.crypt($1, extensions.gen_salt('bf', 6)) where user_id = $2`,
      [password, userId],
    );
    await sql.query('delete from legacy.sessions where user_id = $1', [userId]);
  });
  return page('<p>Your new password is saved. You can sign in with it now.</p>');
}

function page(content: string): Response {
  return new Response(`<!doctype html><title>Choose a password</title>${content}`, {
    headers: { 'content-type': 'text/html; charset=utf-8' },
  });
}
