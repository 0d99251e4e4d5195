import { UNREACHABLE_CODE, UNREACHABLE_SENTENCE } from '@/lib/text/errorText';
import { textOf } from '@/services/edgeEnvelope';
import { postToFunction } from '@/services/serverFunction';
import { getDataClient } from '@/services/supabaseData';
import { mustBeOneself } from '@/services/viewedPerson';

type Answer = Record<string, unknown>;

/** Asks a server function that deals with money. What it refuses fails in its own words, or with `failure` and the status. */
export async function askStore(name: string, body: object, failure: string): Promise<Answer> {
  mustBeOneself();
  const { data } = await getDataClient().auth.getSession();
  const userToken = data.session?.access_token;
  if (!userToken) throw new Error('Not authenticated');
  const response = await postToFunction(name, body, { userToken }).catch(() => {
    throw Object.assign(new Error(UNREACHABLE_SENTENCE), { code: UNREACHABLE_CODE });
  });
  if (response.ok) return (await response.json()) as Answer;
  const refusal = await response.json().catch(() => null);
  throw new Error(textOf((refusal as Answer | null)?.error) ?? `${failure} (${response.status})`);
}
