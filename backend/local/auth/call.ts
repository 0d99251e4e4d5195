import type { Sql } from '../../server/functionBackend';
import { bearerOf } from '../../server/requests';
import type { Identity } from '../../server/tokens';
import type { Backend } from '../backend';

import type { Fields } from './fields';
import { refuse } from './refusals';
import { findUser, type User } from './users';

export interface Call {
  backend: Backend;
  request: Request;
  url: URL;
  fields: Fields;
}

/** The signed-in user who sent the request. Fails if the session that their token names has ended. */
export async function caller(sql: Sql, call: Call): Promise<{ user: User; sessionId: string | null }> {
  const { userId, claims } = readBearer(call);
  if (!userId) throw refuse(403, 'bad_jwt', 'invalid claim: missing sub claim');
  const user = await findUser(sql, { id: userId });
  if (!user) throw refuse(403, 'user_not_found', 'User from sub claim in JWT does not exist');
  if (!claims.session_id) return { user, sessionId: null };
  const sessionId = String(claims.session_id);
  const session = await sql.query('select from auth.sessions where id::text = $1', [sessionId]);
  if (session.rows.length === 0) {
    throw refuse(403, 'session_not_found', 'Session from session_id claim in JWT does not exist');
  }
  return { user, sessionId };
}

export function requireServiceKey(call: Call): void {
  if (readBearer(call).role !== 'service_role') throw refuse(403, 'not_admin', 'User not allowed');
}

function readBearer({ backend, request }: Call): Identity {
  const token = bearerOf(request);
  if (!token) throw refuse(401, 'no_authorization', 'This endpoint requires a valid Bearer token');
  const identity = backend.tokens.read(token);
  if (typeof identity !== 'string') return identity;
  const reason =
    identity === 'expired' ? 'token has invalid claims: token is expired' : 'token signature is invalid';
  throw refuse(403, 'bad_jwt', `invalid JWT: unable to parse or verify signature, ${reason}`);
}
