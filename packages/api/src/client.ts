import { createClient, type SupabaseClient, type SupportedStorage } from '@supabase/supabase-js';

import type { Database } from './database.types';

export type HostedClient = SupabaseClient<Database>;

export interface HostedClientOptions {
  /** Whether the user stays signed in when the app is started again. */
  persistSession?: boolean;
  /** Where a session that survives is stored. `storageKey` is its name there. */
  storage?: SupportedStorage;
  storageKey?: string;
  /** A token that is sent in place of a session's. */
  bearerToken?: string;
  fetch?: typeof fetch;
}

/** Makes a new client of the hosted back end each time. */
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
