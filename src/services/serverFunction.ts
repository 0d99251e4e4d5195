import { SERVER_URL, SUPABASE_ANON_KEY } from './config';

const LIMIT_MS = 30_000;

interface CallOptions {
  /** The access token of the user who asks. Without it nobody in particular asks. */
  userToken?: string;
  signal?: AbortSignal;
}

/** Calls a server function without the data client, for example before there is a session. */
export function postToFunction(
  name: string,
  body: object,
  { userToken, signal = AbortSignal.timeout(LIMIT_MS) }: CallOptions = {},
): Promise<Response> {
  return fetch(`${SERVER_URL}/functions/v1/${name}`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      Authorization: `Bearer ${userToken ?? SUPABASE_ANON_KEY}`,
      apikey: SUPABASE_ANON_KEY,
    },
    body: JSON.stringify(body),
    signal,
  });
}
