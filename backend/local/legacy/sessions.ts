import { createHash, randomBytes } from 'node:crypto';

import type { Sql } from '../../server/functionBackend';

const SECONDS_TO_LIVE = 30 * 24 * 60 * 60;

/** A token that can't be guessed. The database keeps only its hash. */
export function newSecret(): string {
  return randomBytes(32).toString('base64url');
}

export function hashOf(secret: string): string {
  return createHash('sha256').update(secret).digest('hex');
}

export async function startSession(sql: Sql, userId: string): Promise<{ token: string; expires: number }> {
  const token = newSecret();
  await sql.query('delete from legacy.sessions where expires_at < now()');
  await sql.query(
    `insert into legacy.sessions (token_hash, user_id, expires_at)
     values ($1, $2, now() + make_interval(secs => $3))`,
    [hashOf(token), userId, SECONDS_TO_LIVE],
  );
  return { token, expires: SECONDS_TO_LIVE };
}

/** The legacy id of the person who holds this token, or null when it is wrong or has expired. */
export async function userOfToken(sql: Sql, token: string): Promise<string | null> {
  const { rows } = await sql.query<{ user_id: string }>(
    'select user_id from legacy.sessions where token_hash = $1 and expires_at > now()',
    [hashOf(token)],
  );
  return rows[0]?.user_id ?? null;
}
