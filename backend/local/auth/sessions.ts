import { randomBytes } from 'node:crypto';

import type { Sql } from '../../server/functionBackend';
import type { Backend } from '../backend';

import { refuse } from './refusals';
import { findUser, isBanned, userRecord, type User } from './users';

const ACCESS_TOKEN_SECONDS = Number(process.env.SENTROVA_ACCESS_TOKEN_SECONDS) || 3600;
const REUSE_SECONDS = 10;
/** One network can renew this many sessions at once, and then one after each pause. */
const RENEWALS_AT_ONCE = 30;
const RENEWAL_PAUSE_MS = 2_000;

export type SignOutScope = 'global' | 'local' | 'others';

/** The answer to every kind of sign-in. */
export type SessionAnswer = ReturnType<typeof sessionAnswer>;

export async function beginSession(sql: Sql, backend: Backend, user: User): Promise<SessionAnswer> {
  const signedIn = await sql.query<User>(
    'update auth.users set last_sign_in_at = now() where id = $1 returning *',
    [user.id],
  );
  const session = await sql.query<{ id: string }>(
    'insert into auth.sessions (user_id) values ($1) returning id',
    [user.id],
  );
  const sessionId = session.rows[0]!.id;
  return sessionAnswer(backend, signedIn.rows[0]!, sessionId, await addRefreshToken(sql, sessionId, null));
}

const renewalsUntil = new WeakMap<Backend, number>();

/** Refuses renewals as the hosted service does with its first settings. All clients here count as one network. */
function checkRate(backend: Backend): void {
  const now = Date.now();
  const until = Math.max(now, renewalsUntil.get(backend) ?? 0) + RENEWAL_PAUSE_MS;
  if (until - now > RENEWALS_AT_ONCE * RENEWAL_PAUSE_MS) {
    throw refuse(429, 'over_request_rate_limit', 'Request rate limit reached');
  }
  renewalsUntil.set(backend, until);
}

/**
 * Each refresh token works once. An answer may be lost on its way or several tabs may ask at once, so the token before
 * the current one, and any that was used moments ago, gets the current one. An older one has been stolen: its session
 * ends.
 */
export async function refreshSession(backend: Backend, token: string): Promise<SessionAnswer> {
  checkRate(backend);
  const answer = await backend.database.asOwner(async (sql) => {
    const found = await sql.query<{
      session_id: string;
      user_id: string;
      used: boolean;
      just_used: boolean;
      current: string;
      current_parent: string | null;
    }>(
      `select asked.session_id, session.user_id, asked.used_at is not null as used,
         coalesce(asked.used_at > now() - make_interval(secs => $2), false) as just_used,
         last.token as current, last.parent as current_parent
       from auth.refresh_tokens asked
       join auth.sessions session on session.id = asked.session_id
       join auth.refresh_tokens last on last.session_id = asked.session_id and last.used_at is null
       where asked.token = $1`,
      [token, REUSE_SECONDS],
    );
    const session = found.rows[0];
    if (!session) {
      throw refuse(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found');
    }
    const user = (await findUser(sql, { id: session.user_id }))!;
    if (isBanned(user)) throw refuse(400, 'user_banned', 'Invalid Refresh Token: User Banned');

    if (!session.used) {
      await sql.query('update auth.refresh_tokens set used_at = now() where token = $1', [token]);
      const next = await addRefreshToken(sql, session.session_id, token);
      return sessionAnswer(backend, user, session.session_id, next);
    }
    if (session.just_used || session.current_parent === token) {
      return sessionAnswer(backend, user, session.session_id, session.current);
    }
    await sql.query('delete from auth.sessions where id = $1', [session.session_id]);
    return null;
  });
  if (!answer) throw refuse(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used');
  return answer;
}

export async function endSessions(
  sql: Sql,
  userId: string,
  sessionId: string | null,
  scope: SignOutScope,
): Promise<void> {
  await sql.query(
    `delete from auth.sessions
     where user_id = $1 and ($3 = 'global' or (id is not distinct from $2) = ($3 = 'local'))`,
    [userId, sessionId, scope],
  );
}

function sessionAnswer(backend: Backend, user: User, sessionId: string, refreshToken: string) {
  const record = userRecord(user);
  const claims = {
    iss: `${backend.origin}/auth/v1`,
    sub: user.id,
    aud: record.aud,
    role: record.role,
    email: user.email,
    phone: record.phone,
    app_metadata: record.app_metadata,
    user_metadata: record.user_metadata,
    aal: 'aal1',
    session_id: sessionId,
    is_anonymous: false,
  };
  return {
    access_token: backend.tokens.sign(claims, ACCESS_TOKEN_SECONDS),
    token_type: 'bearer',
    expires_in: ACCESS_TOKEN_SECONDS,
    expires_at: Math.floor(Date.now() / 1000) + ACCESS_TOKEN_SECONDS,
    refresh_token: refreshToken,
    user: record,
  };
}

async function addRefreshToken(sql: Sql, sessionId: string, parent: string | null): Promise<string> {
  const token = randomBytes(16).toString('base64url');
  await sql.query('insert into auth.refresh_tokens (token, session_id, parent) values ($1, $2, $3)', [
    token,
    sessionId,
    parent,
  ]);
  return token;
}
