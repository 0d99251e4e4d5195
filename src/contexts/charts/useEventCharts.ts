import { cardsOf, changeCard, eventCharts, type ChartCard } from '@/api/charts/eventCharts';
import { changed } from '@/services/data/reads';

import { useLive } from '../data/useLive';
import { useLoaded, type Loaded } from '../data/useLoaded';
import { useAuth } from '../session/AuthProvider';

/** An event's patients, live. */
export function useEventCharts(eventId: string): Loaded<ChartCard[]> {
  const { user } = useAuth();
  const read = eventCharts(eventId);
  useLive({
    name: `cards-${eventId}`,
    feeds: cardsOf(eventId),
    onEvent: (change) => changeCard(eventId, user?.userId ?? '', change),
    reload: () => changed(...read.name),
  });
  return useLoaded(read);
}
