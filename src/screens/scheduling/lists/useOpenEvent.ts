import { useNavigation } from '@react-navigation/native';

import type { EventStaffingSummary } from '@/api/scheduling/events/events';
import { builtRoutes } from '@/services/navigation';

/** Leads from an event's card to its administration. Undefined as long as that isn't there. */
export function useOpenEvent(defaultDate?: string) {
  const { navigate } = useNavigation();
  if (!builtRoutes.has('EventAdmin')) return undefined;
  return ({ eventId, eventName, venueId, startDate, endDate }: EventStaffingSummary) =>
    navigate('EventAdmin', {
      eventId,
      eventName,
      venueId,
      ...(defaultDate && { startDate, endDate, defaultDate }),
    });
}
