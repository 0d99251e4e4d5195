import type { Sql } from '../../server/functionBackend';
import { json } from '../../server/requests';

import { requireServiceKey, type Call } from './call';
import { emailField, recordField, textField } from './fields';
import { refuse } from './refusals';
import { endSessions } from './sessions';
import { addUser, changeUser, emailTaken, findUser, userRecord, type User } from './users';

const USERS_PER_PAGE = 50;
const MILLISECONDS: Record<string, number> = { ms: 1, s: 1000, m: 60_000, h: 3_600_000 };

export async function listUsers(call: Call): Promise<Response> {
  requireServiceKey(call);
  const page = pageNumber(call.url, 'page', 1);
  const perPage = pageNumber(call.url, 'per_page', USERS_PER_PAGE);
  const { users, total } = await call.backend.database.asOwner(async (sql) => ({
    users: await sql.query<User>('select * from auth.users order by created_at desc, id limit $1 offset $2', [
      perPage,
      (page - 1) * perPage,
    ]),
    total: (await sql.query<{ count: number }>('select count(*)::int as count from auth.users')).rows[0]!
      .count,
  }));
  const lastPage = Math.max(1, Math.ceil(total / perPage));
  const link = (to: number, relation: string) =>
    `<${call.backend.origin}/auth/v1/admin/users?page=${to}&per_page=${perPage}>; rel="${relation}"`;
  return json({ users: users.rows.map(userRecord), aud: 'authenticated' }, 200, {
    'x-total-count': String(total),
    link: [...(page < lastPage ? [link(page + 1, 'next')] : []), link(lastPage, 'last')].join(', '),
  });
}

export async function createUser(call: Call): Promise<Response> {
  requireServiceKey(call);
  const { fields } = call;
  const email = emailField(fields);
  if (!email) {
    throw refuse(400, 'validation_failed', 'Cannot create a user without either an email or phone');
  }
  const user = await call.backend.database.asOwner(async (sql) => {
    const added = await addUser(sql, {
      id: textField(fields, 'id'),
      email,
      password: textField(fields, 'password'),
      confirmed: fields.email_confirm === true,
      userData: recordField(fields, 'user_metadata'),
      appData: recordField(fields, 'app_metadata'),
    });
    if (!added) throw emailTaken();
    return changeUser(sql, added, { bannedUntil: banEnd(textField(fields, 'ban_duration')) });
  });
  return json(userRecord(user));
}

export async function readUser(call: Call): Promise<Response> {
  requireServiceKey(call);
  return json(userRecord(await call.backend.database.asOwner((sql) => namedUser(sql, call))));
}

export async function updateUser(call: Call): Promise<Response> {
  requireServiceKey(call);
  const { fields } = call;
  const password = textField(fields, 'password');
  const changed = await call.backend.database.asOwner(async (sql) => {
    const user = await namedUser(sql, call);
    if (password !== undefined) await endSessions(sql, user.id, null, 'global');
    return changeUser(sql, user, {
      email: emailField(fields),
      password,
      confirmed: fields.email_confirm === true,
      userData: recordField(fields, 'user_metadata'),
      appData: recordField(fields, 'app_metadata'),
      bannedUntil: banEnd(textField(fields, 'ban_duration')),
    });
  });
  return json(userRecord(changed));
}

export async function deleteUser(call: Call): Promise<Response> {
  requireServiceKey(call);
  if (call.fields.should_soft_delete === true) {
    throw refuse(400, 'validation_failed', 'Accounts can only be deleted for good here');
  }
  await call.backend.database.asOwner(async (sql) => {
    const user = await namedUser(sql, call);
    await sql.query('delete from auth.users where id = $1', [user.id]);
  });
  return json({});
}

async function namedUser(sql: Sql, { url }: Call): Promise<User> {
  const user = await findUser(sql, { id: url.pathname.split('/').at(-1)! });
  if (!user) throw refuse(404, 'user_not_found', 'User not found');
  return user;
}

function pageNumber(url: URL, name: string, otherwise: number): number {
  const given = url.searchParams.get(name);
  if (!given) return otherwise;
  if (!/^[1-9]\d{0,5}$/.test(given)) {
    throw refuse(400, 'validation_failed', `Bad Pagination Parameters: ${name} must be a positive number`);
  }
  return Number(given);
}

/** When a ban such as `1h30m` ends; `none` lifts it, and no text leaves it as it is. */
function banEnd(duration: string | undefined): Date | null | undefined {
  if (duration === undefined) return undefined;
  if (duration === 'none') return null;
  const parts = [...duration.matchAll(/(\d+(?:\.\d+)?)(ms|[smh])/g)];
  const end = new Date(
    parts.reduce((sum, [, amount, unit]) => sum + Number(amount) * MILLISECONDS[unit!]!, Date.now()),
  );
  const isWhole = parts.length > 0 && parts.map(([part]) => part).join('') === duration;
  if (!isWhole || Number.isNaN(end.getTime())) {
    throw refuse(400, 'validation_failed', `invalid format for ban duration: ${duration}`);
  }
  return end;
}
