import { hasDataToken, invokeEdgeFunction } from './supabaseData';

type Answer = Record<string, unknown>;

/**
 * Calls a server function. If the server refuses, the error has the server's own words, or else `failure` and the status.
 */
export async function askFunction(name: string, body: object, failure: string): Promise<Answer> {
  if (!hasDataToken()) throw new Error('Not authenticated');
  const { data, error } = await invokeEdgeFunction<Answer>(name, { body }, failure);
  if (error) throw error;
  return data ?? {};
}
