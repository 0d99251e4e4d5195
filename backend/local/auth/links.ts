import { createHash, randomBytes } from 'node:crypto';

import type { Sql } from '../../server/functionBackend';
import { json } from '../../server/requests';
import type { Backend } from '../backend';

import { requireServiceKey, type Call } from './call';
import { emailField, recordField, textField, type Fields } from './fields';
import { refuse } from './refusals';
import { beginSession } from './sessions';
import { addUser, changeUser, emailTaken, findUser, isBanned, userRecord, type User } from './users';

const LINK_SECONDS = 3600;
const CODE_SECONDS = 300;
const OWN_SCHEME = 'sentrova:';
const LOOPBACK_HOSTS = ['localhost', '127.0.0.1', '[::1]'];
const DEFAULT_DESTINATION = 'sentrova://reset-password';
/** Marks links that give the app a code instead of a session. Such an app looks for a refusal in the address's query. */
const CODE_PREFIX = 'pkce_';

const REFUSALS = {
  otp_expired: 'Email link is invalid or has expired',
  user_banned: 'User is banned',
};
type LinkRefusal = keyof typeof REFUSALS;

interface Challenge {
  challenge: string;
  method: string;
}

interface Link {
  token: string;
  user_id: string;
  code_challenge: string | null;
  code_challenge_method: string | null;
}

/** Mails a link to reset the password. Answers the same whether or not an account has the address. */
export async function recover({ backend, url, fields }: Call): Promise<Response> {
  const email = emailField(fields);
  if (!email) throw refuse(400, 'validation_failed', 'Password recovery requires an email');
  const challenge = readChallenge(fields);
  const token = await backend.database.asOwner(async (sql) => {
    const user = await findUser(sql, { email });
    return user && addLink(sql, user, 'recovery', challenge);
  });
  if (token) {
    const link = linkAddress(backend, token, 'recovery', url.searchParams.get('redirect_to'));
    backend.mailbox.keep({ to: email, subject: 'Reset Your Password', link });
  }
  return json({});
}

export async function invite(call: Call): Promise<Response> {
  requireServiceKey(call);
  const { backend, url, fields } = call;
  const { user, token } = await prepareLink(backend, { ...fields, type: 'invite' });
  const link = linkAddress(backend, token, 'invite', url.searchParams.get('redirect_to'));
  backend.mailbox.keep({ to: user.email, subject: 'You have been invited', link });
  return json(userRecord(user));
}

export async function generateLink(call: Call): Promise<Response> {
  requireServiceKey(call);
  const { backend, url, fields } = call;
  const { user, type, token } = await prepareLink(backend, fields);
  const destination = allowedDestination(url.searchParams.get('redirect_to')).href;
  return json({
    ...userRecord(user),
    action_link: linkAddress(backend, token, type, destination),
    email_otp: token,
    hashed_token: token,
    verification_type: type,
    redirect_to: destination,
  });
}

/** Opens a mailed link in a browser, and leads back to the app with a session, a code for one, or a refusal. */
export async function openLink({ backend, url }: Call): Promise<Response> {
  const destination = allowedDestination(url.searchParams.get('redirect_to'));
  const token = url.searchParams.get('token') ?? '';
  const type = url.searchParams.get('type') ?? '';

  const opened = await backend.database.asOwner(async (sql) => {
    const found = await findLink(sql, token, type);
    if (typeof found === 'string') return found;
    if (!found.link.code_challenge) return consumeLink(sql, backend, found);
    const coded = await sql.query<{ code: string }>(
      'update auth.one_time_links set code = gen_random_uuid(), opened_at = now() where token = $1 returning code',
      [token],
    );
    return coded.rows[0]!;
  });

  if (typeof opened === 'string') {
    const refusal = { error: 'access_denied', error_code: opened, error_description: REFUSALS[opened] };
    if (token.startsWith(CODE_PREFIX)) addToQuery(destination, refusal);
    destination.hash = new URLSearchParams(refusal).toString();
  } else if ('code' in opened) {
    addToQuery(destination, opened);
  } else {
    const { access_token, refresh_token, token_type, expires_in, expires_at } = opened;
    destination.hash = new URLSearchParams({
      access_token,
      expires_at: String(expires_at),
      expires_in: String(expires_in),
      refresh_token,
      token_type,
      type,
    }).toString();
  }
  return new Response(null, { status: 303, headers: { location: destination.href } });
}

/** Takes the token of a mailed link from the app itself, and answers with a session. */
export async function verifyLink({ backend, fields }: Call): Promise<Response> {
  const type = textField(fields, 'type');
  const token = textField(fields, 'token_hash') ?? textField(fields, 'token');
  if (!type) throw refuse(400, 'validation_failed', 'Verify requires a verification type');
  if (!token) throw refuse(400, 'validation_failed', 'Verify requires a token or a token hash');
  const email = fields.token_hash ? undefined : (emailField(fields) ?? '');

  const session = await backend.database.asOwner(async (sql) => {
    const found = await findLink(sql, token, type);
    if (typeof found === 'string') throw refuse(403, found, REFUSALS[found]);
    if (email !== undefined && email !== found.user.email) {
      throw refuse(403, 'otp_expired', 'Token has expired or is invalid');
    }
    return consumeLink(sql, backend, found);
  });
  return json(session);
}

export function exchangeCode(backend: Backend, code: string, verifier: string) {
  if (!code || !verifier) {
    throw refuse(
      400,
      'validation_failed',
      'invalid request: both auth code and code verifier should be non-empty',
    );
  }
  return backend.database.asOwner(async (sql) => {
    const found = await sql.query<Link & { expired: boolean }>(
      `select *, opened_at < now() - make_interval(secs => $2) as expired
       from auth.one_time_links where code::text = $1`,
      [code, CODE_SECONDS],
    );
    const link = found.rows[0];
    if (!link) throw refuse(404, 'flow_state_not_found', 'invalid flow state, no valid flow state found');
    if (link.expired) {
      throw refuse(403, 'flow_state_expired', 'invalid flow state, flow state has expired');
    }
    if (challengeOf(verifier, link.code_challenge_method) !== link.code_challenge) {
      throw refuse(400, 'bad_code_verifier', 'code challenge does not match previously saved code verifier');
    }
    return consumeLink(sql, backend, { link, user: (await findUser(sql, { id: link.user_id }))! });
  });
}

async function prepareLink(backend: Backend, fields: Fields) {
  const type = textField(fields, 'type') ?? '';
  const email = emailField(fields);
  const password = textField(fields, 'password');
  const userData = recordField(fields, 'data');
  if (!email) throw refuse(400, 'validation_failed', 'An email address is required');
  if (!['signup', 'invite', 'magiclink', 'recovery'].includes(type)) {
    throw refuse(400, 'validation_failed', `Invalid email action link type requested: ${type}`);
  }
  if (type === 'signup' && !password) {
    throw refuse(400, 'validation_failed', 'Signup requires a valid password');
  }
  return backend.database.asOwner(async (sql) => {
    let user = await findUser(sql, { email });
    if (!user && type === 'recovery') {
      throw refuse(404, 'user_not_found', 'User with this email not found');
    }
    if (user?.email_confirmed_at && (type === 'signup' || type === 'invite')) throw emailTaken();
    user ??= (await addUser(sql, { email, password, userData, confirmed: false }))!;
    return { user, type, token: await addLink(sql, user, type, null) };
  });
}

/** Adds a link of this type, which replaces the user's last one. */
export async function addLink(
  sql: Sql,
  user: User,
  type: string,
  challenge: Challenge | null = null,
): Promise<string> {
  const token = (challenge ? CODE_PREFIX : '') + randomBytes(28).toString('hex');
  await sql.query('delete from auth.one_time_links where user_id = $1 and type = $2 and opened_at is null', [
    user.id,
    type,
  ]);
  await sql.query(
    `insert into auth.one_time_links (token, user_id, type, code_challenge, code_challenge_method)
     values ($1, $2, $3, $4, $5)`,
    [token, user.id, type, challenge?.challenge ?? null, challenge?.method ?? null],
  );
  return token;
}

async function findLink(
  sql: Sql,
  token: string,
  type: string,
): Promise<{ link: Link; user: User } | LinkRefusal> {
  const found = await sql.query<Link>(
    `select * from auth.one_time_links
     where token = $1 and type = any ($2) and opened_at is null and created_at > now() - make_interval(secs => $3)`,
    [token, type === 'email' ? ['signup', 'magiclink'] : [type], LINK_SECONDS],
  );
  const link = found.rows[0];
  if (!link) return 'otp_expired';
  const user = (await findUser(sql, { id: link.user_id }))!;
  return isBanned(user) ? 'user_banned' : { link, user };
}

/** Signs in with a mailed link. Whoever has the link can read the account's mail, which confirms the address. */
async function consumeLink(sql: Sql, backend: Backend, { link, user }: { link: Link; user: User }) {
  await sql.query('delete from auth.one_time_links where token = $1', [link.token]);
  return beginSession(sql, backend, await changeUser(sql, user, { confirmed: true }));
}

function linkAddress(backend: Backend, token: string, type: string, destination: string | null): string {
  const query = new URLSearchParams({ token, type, redirect_to: allowedDestination(destination).href });
  return `${backend.origin}/auth/v1/verify?${query}`;
}

/**
 * The address that a link asks to lead to, or the app's default one if it isn't the app's: nobody else may get a session.
 */
function allowedDestination(asked: string | null): URL {
  const url = asked && URL.canParse(asked) ? new URL(asked) : null;
  const isOurs =
    url?.protocol === OWN_SCHEME || (url?.protocol === 'http:' && LOOPBACK_HOSTS.includes(url.hostname));
  return url && isOurs ? url : new URL(DEFAULT_DESTINATION);
}

function addToQuery(url: URL, values: Record<string, string>): void {
  for (const [name, value] of Object.entries(values)) url.searchParams.set(name, value);
}

function readChallenge(fields: Fields): Challenge | null {
  const challenge = textField(fields, 'code_challenge');
  const method = textField(fields, 'code_challenge_method')?.toLowerCase();
  if (!challenge && !method) return null;
  if (!challenge || (method !== 's256' && method !== 'plain')) {
    throw refuse(400, 'validation_failed', 'PKCE flow requires code_challenge_method and code_challenge');
  }
  return { challenge, method };
}

function challengeOf(verifier: string, method: string | null): string {
  return method === 'plain' ? verifier : createHash('sha256').update(verifier).digest('base64url');
}
