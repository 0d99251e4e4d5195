import { hasDataToken, invokeEdgeFunction } from './supabaseData';

type Answer = Record<string, unknown>;

/** Asks a server function. What it refuses fails in its own words, or with `failure` and the status. */
export async function askFunction(name: string, body: object, failure: string): Promise<Answer> {
  if (!hasDataToken()) throw new Error('Not authenticated');
  const { data, error } = await invokeEdgeFunction<Answer>(name, { body }, failure);
  if (error) throw error;
  return data ?? {};
}
