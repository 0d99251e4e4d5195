import { textOf } from './edgeEnvelope';
import { hasDataToken, invokeEdgeFunction } from './supabaseData';

type Answer = Record<string, unknown>;

/** Asks a server function. What it refuses fails in its own words, or with `failure` and the status. */
export async function askFunction(name: string, body: object, failure: string): Promise<Answer> {
  if (!hasDataToken()) throw new Error('Not authenticated');
  const { data, error } = await invokeEdgeFunction<Answer>(name, { body });
  if (!error) return data ?? {};
  const { context } = error as { context?: unknown };
  if (!(context instanceof Response)) throw error;
  const refusal = (await context.json().catch(() => null)) as Answer | null;
  const message = textOf(refusal?.error) ?? textOf(refusal?.message) ?? `${failure} (${context.status})`;
  throw Object.assign(new Error(message), { code: refusal?.code });
}
