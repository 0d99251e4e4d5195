import { useStore } from '@/lib/state/store';
import { useNow } from '@/lib/time/useNow';
import { phoneClock } from '@/services/serverClock';

const MINUTE_MS = 60_000;

/** The present time by the server's clock: on a phone with a wrong one nobody seems late and nothing overdue that isn't. */
export function useServerNow(...watch: Parameters<typeof useNow>): number {
  const now = useNow(...watch);
  return now - useStore(phoneClock).minutesAhead * MINUTE_MS;
}
