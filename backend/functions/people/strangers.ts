import type { Sql } from '../../server/database';

/** Anybody can sign up with an address that isn't theirs. Such an account has no record at the firm. */
export async function removeStranger(sql: Sql, email: string): Promise<void> {
  await sql.query(
    `delete from auth.users account
     where email = $1 and not exists (select from staff.people where auth_user_id = account.id)`,
    [email],
  );
}
