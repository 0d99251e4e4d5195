import { createSupabaseClient } from '@sentrova/api';

import { answeredFetch } from './answeredFetch';
import { SUPABASE_ANON_KEY, SUPABASE_URL } from './config';
import { getDataClient, type DataClient } from './supabaseData';
import { timeoutFetch } from './timeoutFetch';

let viewed: DataClient | null = null;

/** With the token of somebody as whom an administrator looks at the app; null when they are themselves again. */
export function viewAs(token: string | null): void {
  viewed?.removeAllChannels().catch(() => {});
  viewed = token
    ? createSupabaseClient(SUPABASE_URL, SUPABASE_ANON_KEY, {
        bearerToken: token,
        fetch: readOnly(answeredFetch(timeoutFetch)),
      })
    : null;
}

export const isViewing = () => viewed !== null;

/** For what one person alone can see, such as their conversations. Whoever only looks on changes nothing there. */
export const getPersonsClient = (): DataClient => viewed ?? getDataClient();

export const REFUSAL = 'You see the app as somebody else: nothing is changed in their name.';

/** For what is sent past that client: it would change the administrator's own record. */
export function mustBeOneself(): void {
  if (isViewing()) throw new Error(REFUSAL);
}

function refused(): Response {
  const body = { code: '42501', message: REFUSAL };
  return new Response(JSON.stringify(body), {
    status: 403,
    headers: { 'content-type': 'application/json' },
  });
}

function readOnly(ask: typeof fetch): typeof fetch {
  return async (input, init) => {
    const isRead =
      ['GET', 'HEAD'].includes(init?.method ?? 'GET') || /\/rpc\/get_|\/object\/sign\//.test(String(input));
    return isRead ? ask(input, init) : refused();
  };
}
