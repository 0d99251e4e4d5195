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
  /** Of a link that has gone to the right address since. It must go on working. */
  token: string | null;
}

/** Welcomes new colleagues whose first mail went to a wrong address. */
export default async function lateWelcomes({ caller, backend }: FunctionCall) {
  if (caller.role !== 'service_role')
    throw new FunctionFailure(403, 'Only the service itself sends late welcomes');
  const letters = await backend.database.asOwner(async (sql) => {
    const { rows } = await sql.query<Waiting>(
      `update staff.people set needs_welcome = false where needs_welcome and not disabled
       returning auth_user_id, first_name, welcome_page, (
         select token from auth.one_time_links
         where user_id = auth_user_id and type = 'recovery' and opened_at is null and code_challenge is null
           and created_at > now() - interval '10 minutes'
         limit 1
       )`,
    );
    const written = [];
    for (const { auth_user_id, first_name, welcome_page, token } of rows) {
      const account = (await findUser(sql, { id: auth_user_id }))!;
      const link = passwordPage(welcome_page, token ?? (await addLink(sql, account, 'recovery')));
      written.push(welcome(account.email, first_name, link));
    }
    return written;
  });
  for (const letter of letters) backend.mailbox.send(letter);
  return { welcomed: letters.length };
}
