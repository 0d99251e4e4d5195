import { getCurrentAuthUserId, getDataClient } from '@/services/supabaseData';

/** The `users.id` of who is signed in: records that tell who has made them refer to it. */
export async function fetchOwnProfileId(): Promise<string> {
  const { data } = await getDataClient()
    .from('users')
    .select('id')
    .eq('auth_user_id', await getCurrentAuthUserId())
    .maybeSingle()
    .throwOnError();
  if (!data?.id) {
    throw new Error('Could not resolve your provider profile — log out and back in, then retry.');
  }
  return data.id;
}
