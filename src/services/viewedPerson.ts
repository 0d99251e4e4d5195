import { createSupabaseClient, READING_PROCEDURES, type HostedClient } from '@sentrova/api';

import { ONLY_LOOKING_SENTENCE } from '../lib/text/errorText';
import { answeredFetch } from './answeredFetch';
import { SUPABASE_ANON_KEY, SUPABASE_URL } from './config';
import { timeoutFetch } from './timeoutFetch';

interface ViewedPerson {
  token: string;
  /** Sees what that person sees, and changes nothing. */
  client: HostedClient;
}

let viewed: ViewedPerson | null = null;

/** With the token of somebody as whom an administrator looks at the app; null when they are themselves again. */
export function viewAs(token: string | null): void {
  viewed?.client.removeAllChannels().catch(() => {});
  viewed = token === null ? null : { token, client: makeLookingClient(token) };
}

export const viewedPerson = () => viewed;

export const isViewing = () => viewed !== null;

/** For what is sent past the data client. */
export function mustBeOneself(): void {
  if (isViewing()) throw new Error(ONLY_LOOKING_SENTENCE);
}

function makeLookingClient(bearerToken: string): HostedClient {
  const ask = answeredFetch(timeoutFetch);
  return createSupabaseClient(SUPABASE_URL, SUPABASE_ANON_KEY, {
    bearerToken,
    fetch: async (input, init) => (onlyReads(String(input), init?.method) ? ask(input, init) : refused()),
  });
}

function onlyReads(address: string, method = 'GET'): boolean {
  const procedure = /\/rpc\/(\w+)/.exec(address)?.[1];
  if (procedure) return READING_PROCEDURES.has(procedure);
  return ['GET', 'HEAD'].includes(method) || address.includes('/object/sign/');
}

function refused(): Response {
  const body = { code: '42501', message: ONLY_LOOKING_SENTENCE };
  return new Response(JSON.stringify(body), {
    status: 403,
    headers: { 'content-type': 'application/json' },
  });
}
