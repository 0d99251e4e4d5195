import type { AccountId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { travelFeeds } from './feeds';

/** An airport run that somebody drives. */
export interface AssignedPickup {
  pickupId: string;
  travelRequestId: string;
  /** "arrival", or else a ride to the airport. */
  direction: string;
  travelerName: string | null;
  travelerPhone: string | null;
  pickupTime: string | null;
  pickupTz: string | null;
  location: string | null;
}

/** The airport runs that aren't over. Drivers need them without a network too. */
export const myAssignedPickups = (userId: AccountId): Read<AssignedPickup[]> => ({
  name: ['pickups', userId],
  load: getMyAssignedPickups,
  follows: travelFeeds(userId),
  isKept: true,
});

export async function getMyAssignedPickups(): Promise<AssignedPickup[]> {
  const { data } = await getDataClient().rpc('get_my_assigned_pickups').throwOnError();
  return data.map((row) => ({
    pickupId: row.id,
    travelRequestId: row.travel_request_id,
    direction: row.direction,
    travelerName: row.traveler_name,
    travelerPhone: row.traveler_phone,
    pickupTime: row.pickup_time,
    pickupTz: row.pickup_tz,
    location: row.location,
  }));
}
