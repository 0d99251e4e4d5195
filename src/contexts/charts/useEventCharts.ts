/*
 * Ties an event's patient cards to the signed-in user, whose id goes into what useLoaded loads.
 */
import { eventCharts, type ChartCard } from '@/api/charts/eventCharts';

import { useLoaded, type Loaded } from '../data/useLoaded';
import { useAuth } from '../session/AuthProvider';

/** An event's patients, live. */
export function useEventCharts(eventId: string): Loaded<ChartCard[]> {
  const { user } = useAuth();
  return useLoaded(eventCharts(eventId, user?.userId ?? ''));
}
