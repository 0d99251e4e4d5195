import { addLink } from '../server/auth/links';
import { findUser } from '../server/auth/users';
import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import { passwordPage } from './people/passwordPage';
import { welcome } from './people/welcome';

export const everyMinute = true;

interface Waiting {
  auth_user_id: string;
  first_name: string;
  welcome_page: string | null;
}

/** Welcomes new colleagues whose first mail went to a wrong address. */
export default async function lateWelcomes({ caller, backend }: FunctionCall) {
  if (caller.role !== 'service_role')
    throw new FunctionFailure(403, 'Only the service itself sends late welcomes');
  const letters = await backend.database.asOwner(async (sql) => {
    const { rows } = await sql.query<Waiting>(
      `update staff.people set needs_welcome = false where needs_welcome and not disabled
       returning auth_user_id, first_name, welcome_page`,
    );
    const written = [];
    for (const { auth_user_id, first_name, welcome_page } of rows) {
      const account = (await findUser(sql, { id: auth_user_id }))!;
      const token = await addLink(sql, account, 'recovery');
      written.push(welcome(account.email, first_name, passwordPage(welcome_page, token)));
    }
    return written;
  });
  for (const letter of letters) backend.mailbox.send(letter);
  return { welcomed: letters.length };
}
