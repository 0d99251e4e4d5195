import type { AccountId } from '@/lib/ids';
import type { Feed } from '@/services/data/live';

/** Tells travelers and drivers that something has changed for them, but not what: drivers may read no trip. */
export const travelFeeds = (userId: AccountId): Feed[] => [
  { table: 'travel_changes', filter: `account=eq.${userId}` },
];
