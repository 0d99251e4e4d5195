import { isUnreachable, messageOf, UNREACHABLE_CODE, UNREACHABLE_SENTENCE } from '../lib/text/errorText';
import { isConnected } from './connection';

type Fetch = typeof fetch;

/**
 * The status that the app gives a request without an answer, unless another try would be in vain. The server may have done
 * what was asked all the same.
 */
export const UNANSWERED = 503;

/**
 * Lets the data client report a lost connection in plain words. Screens show the client's errors, and each part of the
 * client words this one differently. So a request that fails gets an answer from the app, which says it.
 */
export function answeredFetch(ask: Fetch): Fetch {
  return async (input, init) => {
    try {
      const answer = await ask(input, init);
      if (isForeign(answer)) return unreachable(UNANSWERED, `${answer.status} from a foreign server`);
      return (await lacksDatabase(answer))
        ? unreachable(answer.status, `${answer.status} without the database`)
        : answer;
    } catch (error) {
      if (init?.signal?.aborted) throw error;
      // The data client repeats a read after a 503, but not after a 504: that request has used up its time, or there is no
      // network.
      return unreachable(isTimeUp(error) || isInVain(init) ? 504 : UNANSWERED, messageOf(error));
    }
  };
}

/**
 * Whether something else answered in the server's place: a hotspot that wants a sign-in, with its web page, or a gateway whose
 * server is down. Gateways have 502 for that, and statuses of their own from 520 on.
 */
function isForeign({ url, status, headers }: Response): boolean {
  if (url.includes('/storage/v1/')) return false;
  return status === 502 || status >= 520 || /text\/html/.test(headers.get('content-type') ?? '');
}

/** Whether the service in front of the database has answered alone, as while the database restarts. */
async function lacksDatabase(answer: Response): Promise<boolean> {
  if (answer.status < 500) return false;
  const told = answer.clone().json();
  return isUnreachable(await told.catch(() => null));
}

function isTimeUp(error: unknown): boolean {
  return (error as Error | null)?.name === 'AbortError';
}

/**
 * Without a network a request is repeated only once. The user is then told, and screens load by themselves when the network
 * is back.
 */
function isInVain(init?: RequestInit): boolean {
  return !isConnected() && new Headers(init?.headers).has('x-retry-count');
}

function unreachable(status: number, details: string): Response {
  return refusal(status, { code: UNREACHABLE_CODE, message: UNREACHABLE_SENTENCE, details });
}

/** An answer that the app makes itself, in the server's form. */
export function refusal(status: number, body: { code: string; message: string; details?: string }): Response {
  return new Response(JSON.stringify(body), { status, headers: { 'content-type': 'application/json' } });
}
