import { eventOf } from '@/api/events/facts';

import { useLoaded } from '../data/useLoaded';

/**
 * In which an event's times are told. Undefined as long as it is being asked for: no time should show by the phone's clock
 * first, and by the event's a moment later. Null if nobody set one or it can't be told.
 */
export function useEventZone(eventId: string | null | undefined): string | null | undefined {
  const { data: event, failed } = useLoaded(eventId ? eventOf(eventId) : null);
  return event === undefined && !failed ? undefined : (event?.timeZone ?? null);
}
