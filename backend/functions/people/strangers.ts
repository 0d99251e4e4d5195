import type { Sql } from '../../server/functionBackend';

/**
 * Deletes the account with this address unless it belongs to a person at the firm. Anybody can sign up with an address that
 * isn't theirs.
 */
export async function removeStranger(sql: Sql, email: string): Promise<void> {
  await sql.query(
    `delete from auth.users account
     where email = $1 and not exists (select from staff.people where auth_user_id = account.id)`,
    [email],
  );
}
