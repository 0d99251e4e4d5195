import { isDatabaseFault } from '../../server/databaseFault';
import { identify, Refusal, type Service } from '../../server/requests';
import type { Backend } from '../backend';

import { changeOwnAccount, readOwnAccount, signIn, signOut, signUp } from './account';
import { createUser, deleteUser, listUsers, readUser, updateUser } from './admin';
import type { Call } from './call';
import { readFields } from './fields';
import { generateLink, invite, openLink, recover, verifyLink } from './links';
import { inVersionOf, refuse } from './refusals';

const HANDLERS: Record<string, (call: Call) => Promise<Response>> = {
  'POST signup': signUp,
  'POST token': signIn,
  'POST logout': signOut,
  'GET user': readOwnAccount,
  'PUT user': changeOwnAccount,
  'POST recover': recover,
  'GET verify': openLink,
  'POST verify': verifyLink,
  'POST invite': invite,
  'POST admin/generate_link': generateLink,
  'GET admin/users': listUsers,
  'POST admin/users': createUser,
  'GET admin/users/:id': readUser,
  'PUT admin/users/:id': updateUser,
  'DELETE admin/users/:id': deleteUser,
};

export function authService(): Service<Backend> {
  return (request, backend) =>
    answer(request, backend).catch((error) => {
      if (error instanceof Refusal) return inVersionOf(request, error);
      throw error;
    });
}

async function answer(request: Request, backend: Backend): Promise<Response> {
  const url = new URL(request.url);
  const path = url.pathname.slice('/auth/v1/'.length).replace(/^(admin\/users)\/[^/]+$/, '$1/:id');
  const handler = HANDLERS[`${request.method} ${path}`];
  if (!handler) throw refuse(404, 'not_found', '404 page not found');
  if (handler !== openLink) await requireProjectKey(request, backend);
  const fields = request.method === 'GET' ? {} : await readFields(request);
  try {
    return await handler({ backend, request, url, fields });
  } catch (error) {
    if (!isDatabaseFault(error)) throw error;
    // Errors of class 22 tell of a value that can't be stored, such as a text with a zero byte.
    if (error.code.startsWith('22')) throw refuse(400, 'validation_failed', error.message);
    // Most other errors come from a trigger that refuses the account, or from a record that still names its user.
    console.error(error.message);
    const attempted = request.method === 'DELETE' ? 'deleting' : 'saving';
    throw refuse(500, 'unexpected_failure', `Database error ${attempted} user`);
  }
}

/** Checks only the project's key. The user's token is checked later, and refused in this service's own words. */
async function requireProjectKey(request: Request, { tokens }: Backend): Promise<void> {
  const headers = new Headers(request.headers);
  headers.delete('authorization');
  await identify(new Request(request.url, { headers }), tokens);
}
