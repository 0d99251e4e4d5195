import { json } from '../../server/requests';
import type { Backend } from '../backend';

import { caller, type Call } from './call';
import { emailField, recordField, textField } from './fields';
import { exchangeCode } from './links';
import { refuse } from './refusals';
import { beginSession, endSessions, refreshSession, type SignOutScope } from './sessions';
import { addUser, changeUser, findUser, hasPassword, isBanned, userRecord } from './users';

export async function signIn({ backend, url, fields }: Call): Promise<Response> {
  switch (url.searchParams.get('grant_type')) {
    case 'password':
      return json(
        await signInWithPassword(
          backend,
          textField(fields, 'email')?.toLowerCase(),
          textField(fields, 'password') ?? '',
        ),
      );
    case 'refresh_token':
      return json(await refreshSession(backend, textField(fields, 'refresh_token') ?? ''));
    case 'pkce':
      return json(
        await exchangeCode(
          backend,
          textField(fields, 'auth_code') ?? '',
          textField(fields, 'code_verifier') ?? '',
        ),
      );
    default:
      throw refuse(400, 'invalid_credentials', 'unsupported_grant_type');
  }
}

function signInWithPassword(backend: Backend, email: string | undefined, password: string) {
  if (!email) throw refuse(400, 'validation_failed', 'missing email or phone');
  return backend.database.asOwner(async (sql) => {
    const user = await findUser(sql, { email });
    if (!user) throw refuse(400, 'invalid_credentials', 'Invalid login credentials');
    if (isBanned(user)) throw refuse(400, 'user_banned', 'User is banned');
    if (!(await hasPassword(sql, user.id, password))) {
      throw refuse(400, 'invalid_credentials', 'Invalid login credentials');
    }
    if (!user.email_confirmed_at) throw refuse(400, 'email_not_confirmed', 'Email not confirmed');
    return beginSession(sql, backend, user);
  });
}

/** New accounts are signed in at once: this machine has no mail to confirm an address with. */
export async function signUp({ backend, fields }: Call): Promise<Response> {
  const email = emailField(fields);
  const password = textField(fields, 'password');
  if (!email) throw refuse(422, 'anonymous_provider_disabled', 'Anonymous sign-ins are disabled');
  if (!password) throw refuse(400, 'validation_failed', 'Signup requires a valid password');
  const session = await backend.database.asOwner(async (sql) => {
    const user = await addUser(sql, {
      email,
      password,
      confirmed: true,
      userData: recordField(fields, 'data'),
    });
    if (!user) throw refuse(422, 'user_already_exists', 'User already registered');
    return beginSession(sql, backend, user);
  });
  return json(session);
}

export async function signOut(call: Call): Promise<Response> {
  const scope = call.url.searchParams.get('scope') || 'global';
  if (!isScope(scope)) throw refuse(400, 'validation_failed', `Unsupported logout scope "${scope}"`);
  await call.backend.database.asOwner(async (sql) => {
    const { user, sessionId } = await caller(sql, call);
    await endSessions(sql, user.id, sessionId, scope);
  });
  return new Response(null, { status: 204 });
}

export async function readOwnAccount(call: Call): Promise<Response> {
  const { user } = await call.backend.database.asOwner((sql) => caller(sql, call));
  return json(userRecord(user));
}

export async function changeOwnAccount(call: Call): Promise<Response> {
  const email = emailField(call.fields);
  const password = textField(call.fields, 'password');
  const userData = recordField(call.fields, 'data');
  const changed = await call.backend.database.asOwner(async (sql) => {
    const { user, sessionId } = await caller(sql, call);
    if (password !== undefined) {
      if (await hasPassword(sql, user.id, password)) {
        throw refuse(422, 'same_password', 'New password should be different from the old password.');
      }
      await endSessions(sql, user.id, sessionId, 'others');
    }
    return changeUser(sql, user, { email, password, userData });
  });
  return json(userRecord(changed));
}

function isScope(scope: string): scope is SignOutScope {
  return ['global', 'local', 'others'].includes(scope);
}
