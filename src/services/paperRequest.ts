import { SERVER_URL, SUPABASE_ANON_KEY } from './config';
import { getOwnSession } from './supabaseData';

/** The address and headers with which the signed-in user asks a server function for a file. */
export async function paperRequest(name: string, query: Record<string, string>) {
  const { access_token } = await getOwnSession();
  return {
    address: `${SERVER_URL}/functions/v1/${name}?${new URLSearchParams(query)}`,
    headers: { apikey: SUPABASE_ANON_KEY, Authorization: `Bearer ${access_token}` },
  };
}
