import { createClient, type SupabaseClient, type SupportedStorage } from '@supabase/supabase-js';

import type { Database } from './database.types';

export type HostedClient = SupabaseClient<Database>;

export interface HostedClientOptions {
  /** Whether the session survives between runs. */
  persistSession?: boolean;
  /** Where it does so, and under which name. */
  storage?: SupportedStorage;
  storageKey?: string;
  /** Speaks for the user in place of a session. */
  bearerToken?: string;
  fetch?: typeof fetch;
}

/** Makes a client of the hosted back end; the caller keeps it. */
export function createSupabaseClient(
  baseUrl: string,
  publicKey: string,
  { persistSession = false, storage, storageKey, bearerToken, fetch }: HostedClientOptions = {},
): HostedClient {
  const client = createClient<Database>(baseUrl, publicKey, {
    auth: {
      flowType: 'pkce',
      detectSessionInUrl: false,
      autoRefreshToken: !bearerToken,
      persistSession,
      storage,
      ...(storageKey && { storageKey }),
    },
    global: { fetch, headers: bearerToken ? { Authorization: `Bearer ${bearerToken}` } : {} },
  });
  if (bearerToken) void client.realtime.setAuth(bearerToken);
  return client;
}
