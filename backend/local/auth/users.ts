import type { Sql } from '../../server/functionBackend';

import type { Fields } from './fields';
import { refuse } from './refusals';

const MIN_PASSWORD_LENGTH = 6;
/** Longer passwords are refused, as the hash would ignore the rest. */
const MAX_PASSWORD_BYTES = 72;

export interface User {
  id: string;
  email: string;
  email_confirmed_at: Date | null;
  last_sign_in_at: Date | null;
  raw_user_meta_data: Fields;
  raw_app_meta_data: Fields;
  banned_until: Date | null;
  created_at: Date;
  updated_at: Date;
}

export interface NewUser {
  id?: string;
  email: string;
  password?: string;
  confirmed: boolean;
  userData?: Fields;
  appData?: Fields;
}

/** Changes to an account. Whatever is missing stays as it is. */
export interface UserChange {
  email?: string;
  password?: string;
  confirmed?: boolean;
  userData?: Fields;
  appData?: Fields;
  bannedUntil?: Date | null;
}

/** The account as clients get it. */
export function userRecord(user: User) {
  const dates = {
    last_sign_in_at: user.last_sign_in_at,
    created_at: user.created_at,
    updated_at: user.updated_at,
  };
  return {
    id: user.id,
    aud: 'authenticated',
    role: 'authenticated',
    email: user.email,
    email_confirmed_at: user.email_confirmed_at,
    confirmed_at: user.email_confirmed_at,
    phone: '',
    app_metadata: user.raw_app_meta_data,
    user_metadata: user.raw_user_meta_data,
    identities: [
      {
        identity_id: user.id,
        id: user.id,
        user_id: user.id,
        provider: 'email',
        email: user.email,
        identity_data: {
          sub: user.id,
          email: user.email,
          email_verified: user.email_confirmed_at !== null,
          phone_verified: false,
        },
        ...dates,
      },
    ],
    ...(user.banned_until ? { banned_until: user.banned_until } : {}),
    ...dates,
    is_anonymous: false,
  };
}

export function isBanned(user: User): boolean {
  return user.banned_until !== null && user.banned_until.getTime() > Date.now();
}

export async function findUser(sql: Sql, by: { id: string } | { email: string }): Promise<User | undefined> {
  const [column, value] = 'id' in by ? ['id::text', by.id.toLowerCase()] : ['email', by.email];
  return (await sql.query<User>(`select * from auth.users where ${column} = $1`, [value])).rows[0];
}

export async function hasPassword(sql: Sql, userId: string, password: string): Promise<boolean> {
  const found = await sql.query(
    'select from auth.users where id = $1 and encrypted_password = extensions.crypt($2, encrypted_password)',
    [userId, password],
  );
  return found.rows.length > 0;
}

/** The new account, or undefined if its address or its id is taken. */
export async function addUser(sql: Sql, user: NewUser): Promise<User | undefined> {
  if (user.password !== undefined) checkStrength(user.password);
  const added = await sql.query<User>(
    `insert into auth.users
       (id, email, encrypted_password, email_confirmed_at, raw_user_meta_data, raw_app_meta_data)
     values (coalesce($1::uuid, gen_random_uuid()), $2, extensions.crypt($3, extensions.gen_salt('bf')),
       case when $4::boolean then now() end, $5::jsonb,
       '{"provider": "email", "providers": ["email"]}'::jsonb || $6::jsonb)
     on conflict do nothing returning *`,
    [
      user.id ?? null,
      user.email,
      user.password ?? null,
      user.confirmed,
      withoutNulls(user.userData ?? {}),
      withoutNulls(user.appData ?? {}),
    ],
  );
  return added.rows[0];
}

export async function changeUser(sql: Sql, user: User, change: UserChange): Promise<User> {
  if (change.email && change.email !== user.email && (await findUser(sql, { email: change.email }))) {
    throw emailTaken();
  }
  if (change.password !== undefined) {
    checkStrength(change.password);
    await sql.query(
      `update auth.users set encrypted_password = extensions.crypt($2, extensions.gen_salt('bf')) where id = $1`,
      [user.id, change.password],
    );
  }
  const changed = await sql.query<User>(
    `update auth.users set email = $2, banned_until = $3, raw_user_meta_data = $4, raw_app_meta_data = $5,
       email_confirmed_at = case when $6::boolean then coalesce(email_confirmed_at, now()) else email_confirmed_at end,
       updated_at = now()
     where id = $1 returning *`,
    [
      user.id,
      change.email ?? user.email,
      change.bannedUntil === undefined ? user.banned_until : change.bannedUntil,
      withoutNulls({ ...user.raw_user_meta_data, ...change.userData }),
      withoutNulls({ ...user.raw_app_meta_data, ...change.appData }),
      change.confirmed ?? false,
    ],
  );
  return changed.rows[0]!;
}

export function emailTaken() {
  return refuse(422, 'email_exists', 'A user with this email address has already been registered');
}

function checkStrength(password: string): void {
  if (password.length < MIN_PASSWORD_LENGTH) {
    throw refuse(422, 'weak_password', `Password should be at least ${MIN_PASSWORD_LENGTH} characters.`, {
      weak_password: { reasons: ['length'] },
    });
  }
  if (Buffer.byteLength(password) > MAX_PASSWORD_BYTES) {
    throw refuse(400, 'validation_failed', `Password cannot be longer than ${MAX_PASSWORD_BYTES} characters`);
  }
}

/** A key is taken out of the metadata by setting it to null. */
function withoutNulls(data: Fields): Fields {
  return Object.fromEntries(Object.entries(data).filter(([, value]) => value !== null));
}
