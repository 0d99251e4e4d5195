import { useStore } from '@/lib/state/store';
import { useNow } from '@/lib/time/useNow';
import { phoneClock } from '@/services/serverClock';

const MINUTE_MS = 60_000;

/** The current time by the server's clock. If the phone's clock is wrong, nobody must seem late who isn't. */
export function useServerNow(...watch: Parameters<typeof useNow>): number {
  const now = useNow(...watch);
  return now - useStore(phoneClock).minutesAhead * MINUTE_MS;
}
