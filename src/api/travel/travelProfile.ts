import type { AccountId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

export interface FrequentFlyerNumber {
  airline: string;
  number: string;
}

/** What is needed to book somebody's flights. */
export interface TravelerProfile {
  /** The known traveler number. */
  ktn: string | null;
  /** The oldest first. */
  frequentFlyer: FrequentFlyerNumber[];
}

const TOPIC = 'traveler-profile';

/** The phone keeps no copy. */
export const travelerProfile = (userId: AccountId): Read<TravelerProfile> => ({
  name: [TOPIC, userId],
  load: () => fetchMyTravelProfile(userId),
});

export async function fetchMyTravelProfile(userId: AccountId): Promise<TravelerProfile> {
  const client = getDataClient();
  const [profile, numbers] = await Promise.all([
    client
      .from('user_travel_profile')
      .select('known_traveler_number')
      .eq('user_id', userId)
      .maybeSingle()
      .throwOnError(),
    client
      .from('user_frequent_flyer')
      .select('airline, number')
      .eq('user_id', userId)
      .order('created_at')
      .throwOnError(),
  ]);
  return { ktn: profile.data?.known_traveler_number ?? null, frequentFlyer: numbers.data };
}

/** The list replaces the stored one. */
export async function saveMyTravelProfile(ktn: string | null, numbers: FrequentFlyerNumber[]): Promise<void> {
  await getDataClient()
    .rpc('save_my_travel_profile', {
      p_ktn: ktn!,
      p_frequent_flyer: numbers.map(({ airline, number }) => ({ airline, number })),
    })
    .throwOnError();
  changed(TOPIC);
}

/** Records that somebody has looked at the known traveler number. Nobody waits for this, so a failure is only logged. */
export async function logTravelProfileView(userId: AccountId): Promise<void> {
  const { error } = await getDataClient().rpc('log_travel_profile_view', { p_user_id: userId });
  if (error) console.warn('[TravelProfile] view not logged:', messageOf(error));
}
