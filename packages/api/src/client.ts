import { createClient, type SupabaseClient } from '@supabase/supabase-js';

import type { Database } from './database.types';

export type HostedClient = SupabaseClient<Database>;

export interface HostedClientOptions {
  /** Whether the user stays signed in when the app is started again. */
  persistSession?: boolean;
  /**
   * Gives the token for the live connection, again and again. The client then has no session of its own, and `fetch` adds the
   * token to each request.
   */
  liveToken?: () => Promise<string | null>;
  fetch?: typeof fetch;
}

/** Makes a new client of the hosted back end each time. */
export function createSupabaseClient(
  baseUrl: string,
  publicKey: string,
  { persistSession = false, liveToken, fetch }: HostedClientOptions = {},
): HostedClient {
  return createClient<Database>(baseUrl, publicKey, {
    auth: { flowType: 'pkce', detectSessionInUrl: false, persistSession },
    global: { fetch },
    // A token from the client's own `accessToken` would stay with the live connection for good.
    ...(liveToken && { accessToken: async () => null, realtime: { accessToken: liveToken } }),
  });
}
