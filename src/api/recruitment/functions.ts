import { changed } from '@/services/data/reads';
import { invokeEdgeFunction } from '@/services/supabaseData';

import { TOPIC } from './topic';

export async function invokeRecruitmentFunction(
  name: string,
  body: Record<string, unknown>,
): Promise<unknown> {
  const { data, error } = await invokeEdgeFunction(name, { body });
  // Also after a refusal: something has changed since the screen was loaded.
  changed(TOPIC);
  if (error) throw error;
  return data;
}
