import { getCurrentAuthUserId, getDataClient } from '@/services/supabaseData';

/** The `users.id` of the signed-in user, by which many records name their owner. */
export async function fetchOwnProfileId(
  failure = 'Could not resolve your provider profile — log out and back in, then retry.',
): Promise<string> {
  const { data } = await getDataClient()
    .from('users')
    .select('id')
    .eq('auth_user_id', await getCurrentAuthUserId())
    .maybeSingle()
    .throwOnError();
  if (!data?.id) throw new Error(failure);
  return data.id;
}
