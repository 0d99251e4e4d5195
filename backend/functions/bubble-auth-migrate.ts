import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { addAccount } from './people/accounts';
import { runLegacyWorkflow } from './people/legacy';
import { removeStranger } from './people/strangers';

/** Gives somebody who has just signed in at the legacy service a hosted account with the same password. */
export default async function migrateAccount({ body, backend }: FunctionCall) {
  const email = textIn(body, 'email').toLowerCase();
  const legacyUserId = textIn(body, 'bubble_user_id');
  const password = textIn(body, 'new_password');
  const signedIn = await runLegacyWorkflow(backend, 'login', { email, password });
  if (signedIn?.user_id !== legacyUserId) {
    throw new FunctionFailure(401, 'The legacy sign-in does not belong to this account');
  }

  // The project's accounts are made outside of our transactions. One that got no person is removed at the next try.
  await backend.database.asOwner(async (sql) => {
    const { rows } = await sql.query<{ auth_user_id: string | null }>(
      'select auth_user_id from staff.people where bubble_user_id = $1',
      [legacyUserId],
    );
    if (!rows[0]) throw new FunctionFailure(401, 'The legacy sign-in does not belong to this account');
    if (rows[0].auth_user_id) throw new FunctionFailure(409, 'The account exists already');
    await removeStranger(sql, email);
  });
  const account = await addAccount(backend, { email, password });
  await backend.database.asOwner((sql) =>
    sql.query(
      'update staff.people set auth_user_id = $1 where bubble_user_id = $2 and auth_user_id is null',
      [account, legacyUserId],
    ),
  );
  return { user_id: account };
}
