import { createSupabaseClient, type HostedClient } from '@sentrova/api';

import { answeredFetch, refusal } from './answeredFetch';
import { SUPABASE_ANON_KEY, SUPABASE_URL } from './config';

/**
 * Gives the token for a request or for the live connection, and the next one after `refusedToken` was refused. Null if nobody
 * is signed in.
 */
export type TokenSource = (refusedToken?: string) => Promise<string | null>;

/** Makes a client of the hosted back end that speaks for whoever the tokens belong to. `ask` sends its requests. */
export function makeDataClient(nextToken: TokenSource, ask: typeof fetch): HostedClient {
  return createSupabaseClient(SUPABASE_URL, SUPABASE_ANON_KEY, {
    // Without a token, a channel would join as a stranger's and hear nothing. With a wrong one it is refused, and tries again.
    liveToken: () => nextToken().catch(() => 'none now'),
    fetch: answeredFetch((input, init) => {
      async function send(token: string | null): Promise<Response> {
        // Screens may still send requests after a sign-out. The server would refuse them all.
        if (!token && isForMembers(String(input))) return refuseStranger();
        const headers = new Headers(init?.headers);
        if (token) headers.set('authorization', `Bearer ${token}`);
        return ask(input, { ...init, headers });
      }
      return sendWithToken(nextToken, send, (answer) => answer.clone().text());
    }),
  });
}

/**
 * Sends a request and, if the server refuses its token, sends it once more with the next one. The server has done nothing
 * then, so this is safe for every request.
 */
export async function sendWithToken<Answer extends { status: number }>(
  nextToken: TokenSource,
  send: (token: string | null) => Promise<Answer>,
  readText: (answer: Answer) => string | Promise<string>,
): Promise<Answer> {
  const token = await nextToken();
  const answer = await send(token);
  if (!token || !(await refusesToken(answer.status, () => readText(answer)))) return answer;
  const next = await nextToken(token);
  return next && next !== token ? send(next) : answer;
}

/** A server function may answer 401 for reasons of its own. If only a count was asked for, the refusal has no text. */
async function refusesToken(status: number, readText: () => string | Promise<string>): Promise<boolean> {
  if (status === 401) return /^$|JW[TS]/.test(await readText());
  // The file store answers 400 to nearly everything.
  return status === 400 && (await readText()).includes('\\"exp\\" claim');
}

/**
 * Whether only signed-in users may use this address. That is so for all tables and procedures, except the one that ends a
 * phone's pushes after a sign-out.
 */
const isForMembers = (address: string) =>
  address.startsWith(`${SUPABASE_URL}/rest/`) && !address.includes('/rpc/release_push_token');

const refuseStranger = () => refusal(401, { code: '42501', message: 'Nobody is signed in' });
