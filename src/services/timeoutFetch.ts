import { SERVER_URL, SUPABASE_URL } from './config';
import { recordRequest } from './reports/usageMeter';
import { compareClocks } from './serverClock';

const LIMIT_MS = 30_000;
const TRANSFER_LIMIT_MS = 120_000;
/** A larger request carries a file. */
const LARGEST_FORM = 200_000;

/**
 * Sends a request to the hosted back end, or to the firm's own server if it is for a server function, with a time limit, and
 * measures its size. The limit includes the answer's body, since on a bad signal an answer may begin and never end.
 */
export async function timeoutFetch(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const url = typeof input === 'string' ? input : input instanceof URL ? input.href : input.url;
  const isTransfer = url.includes('/storage/v1/') || sizeOf(init?.body) > LARGEST_FORM;
  const limit = AbortSignal.timeout(isTransfer ? TRANSFER_LIMIT_MS : LIMIT_MS);
  const signal = abortedByAny([limit, init?.signal]);

  const address = url.replace(`${SUPABASE_URL}/functions/v1/`, `${SERVER_URL}/functions/v1/`);
  const response = await fetch(address === url ? input : address, { ...init, signal }).catch(
    (error: unknown) => {
      // On a phone, `fetch` doesn't say that it was aborted. The client would then repeat the request three times.
      throw signal.aborted ? new DOMException('The request was aborted.', 'AbortError') : error;
    },
  );
  recordRequest(url, sizeOf(init?.body), Number(response.headers.get('content-length')) || 0);
  if (address === url && !url.includes('/storage/v1/')) compareClocks(response);
  return bringsRows(url, init, response) ? refuseEmptyBody(response) : response;
}

/** Whether an answer must have a body, because rows were asked for. Even "no rows" is an empty list. */
function bringsRows(url: string, init: RequestInit | undefined, { status }: Response): boolean {
  const path = url.split('?')[0]!;
  const method = init?.method ?? 'GET';
  if (!path.includes('/rest/v1/') || method === 'HEAD' || status === 204) return false;
  if (method === 'GET' || path.includes('/rest/v1/rpc/')) return true;
  return new Headers(init?.headers).get('prefer')?.includes('return=representation') ?? false;
}

/**
 * Fails if an answer has no text. The client would take that for "no data", but it may be all that a bad signal has left.
 */
function refuseEmptyBody(response: Response): Response {
  const read = response.text.bind(response);
  response.text = async () => {
    const text = await read();
    if (!text) throw new TypeError('Network request failed: the answer came without its body');
    return text;
  };
  return response;
}

function abortedByAny(signals: (AbortSignal | null | undefined)[]): AbortSignal {
  const own = new AbortController();
  for (const signal of signals) {
    if (signal?.aborted) own.abort();
    else signal?.addEventListener('abort', () => own.abort(), { once: true });
  }
  return own.signal;
}

function sizeOf(body: BodyInit | null | undefined): number {
  if (typeof body === 'string') return body.length;
  if (body instanceof ArrayBuffer || ArrayBuffer.isView(body)) return body.byteLength;
  if (body instanceof Blob) return body.size;
  return 0;
}
