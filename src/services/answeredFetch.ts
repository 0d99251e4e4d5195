import { messageOf, UNREACHABLE_CODE, UNREACHABLE_SENTENCE } from '../lib/text/errorText';
import { SUPABASE_URL } from './config';
import { isConnected } from './connection';

type Fetch = typeof fetch;

/** The status of an answer that didn't come: the server may have done what it was asked all the same. */
export const UNANSWERED = 503;

/**
 * Lets the data client fail in words for people. Each part of it tells a lost connection in another way, and screens
 * show what it says: so they all get an answer in place of a failure.
 */
export function answeredFetch(ask: Fetch): Fetch {
  return async (input, init) => {
    // The sign-in has its own way to tell that nobody answered.
    if (asksForSession(input)) return ask(input, init);
    try {
      const answer = await ask(input, init);
      return isForeign(answer) ? unreachable(UNANSWERED, `${answer.status} from a foreign server`) : answer;
    } catch (error) {
      if (init?.signal?.aborted) throw error;
      // The client asks again after this one, but not after a request that has taken its whole time already.
      return unreachable(isTimeUp(error) || isInVain(init) ? 504 : UNANSWERED, messageOf(error));
    }
  };
}

export function asksForSession(input: RequestInfo | URL): boolean {
  return String(input).startsWith(`${SUPABASE_URL}/auth/v1/`);
}

/** A hotspot that wants a sign-in, or a gateway whose server is down, sends a page. */
function isForeign(answer: Response): boolean {
  return !answer.url.includes('/storage/v1/') && /text\/html/.test(answer.headers.get('content-type') ?? '');
}

function isTimeUp(error: unknown): boolean {
  return (error as Error | null)?.name === 'AbortError';
}

/** Once is enough where there is no network: whoever waits is told, and screens load by themselves when it is back. */
function isInVain(init?: RequestInit): boolean {
  return !isConnected() && new Headers(init?.headers).has('x-retry-count');
}

function unreachable(status: number, details: string): Response {
  return refusal(status, { code: UNREACHABLE_CODE, message: UNREACHABLE_SENTENCE, details });
}

/** What the app answers itself, in place of a server and in the same form. */
export function refusal(status: number, body: { code: string; message: string; details?: string }): Response {
  return new Response(JSON.stringify(body), { status, headers: { 'content-type': 'application/json' } });
}
