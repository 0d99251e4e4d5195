/*
 * Gives a function that opens EventAdmin for an event.
 */
import { useNavigation } from '@react-navigation/native';

import type { EventStaffingSummary } from '@/api/scheduling/events/events';

/** Leads from an event's card to its administration. */
export function useOpenEvent(defaultDate?: string) {
  const { navigate } = useNavigation();
  // The event's dates are passed only along with a default date. Without one, all three date
  // params are absent.
  return ({ eventId, eventName, venueId, startDate, endDate }: EventStaffingSummary) =>
    navigate('EventAdmin', {
      eventId,
      eventName,
      venueId,
      ...(defaultDate && { startDate, endDate, defaultDate }),
    });
}
