import { eventOf } from '@/api/events/facts';

import { useLoaded } from '../data/useLoaded';

/**
 * The time zone in which an event's times are shown. Undefined while the event is loading or not known: no time should show
 * by the phone's clock first, and by the event's a moment later. Null if the event has no zone, or it can't be loaded.
 */
export function useEventZone(eventId: string | null | undefined): string | null | undefined {
  const { data: event, failed } = useLoaded(eventId ? eventOf(eventId) : null);
  return event === undefined && !failed ? undefined : (event?.timeZone ?? null);
}
