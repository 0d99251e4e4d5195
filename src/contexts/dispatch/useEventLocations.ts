import { useEffect, useState } from 'react';

import {
  eventMap,
  keepEventMap,
  loadCachedLocations,
  type EventLocation,
  type EventMap,
  type EventZone,
} from '@/api/dispatch/eventLocations';
import { useOneAtATime } from '@/lib/state/useOneAtATime';

import { useLoaded, type Loaded } from '../data/useLoaded';

interface EventLocations extends Pick<Loaded<EventMap>, 'failed' | 'refresh' | 'isRefreshing'> {
  locations: EventLocation[];
  zones: EventZone[];
  /** There is nothing to show yet. */
  loading: boolean;
  syncing: boolean;
  /**
   * Loads the map again and keeps it on the phone, for use without a network. Fails if it couldn't be kept; an earlier copy
   * then stays.
   */
  sync(): Promise<void>;
}

const NOTHING: EventMap = { locations: [], zones: [] };

/** An event's map: first as the phone has kept it, then as the server knows it. */
export function useEventLocations(eventId: string): EventLocations {
  const loaded = useLoaded(eventMap(eventId));
  const [cached, setCached] = useState<{ eventId: string; map: EventMap } | null>(null);

  useEffect(() => {
    let isWanted = true;
    void loadCachedLocations(eventId).then((map) => isWanted && map && setCached({ eventId, map }));
    return () => void (isWanted = false);
  }, [eventId]);

  const [syncing, runAlone] = useOneAtATime();

  const map = loaded.data ?? (cached?.eventId === eventId ? cached.map : undefined);
  return {
    ...(map ?? NOTHING),
    loading: !map && !loaded.failed,
    failed: !map && loaded.failed,
    refresh: loaded.refresh,
    isRefreshing: loaded.isRefreshing,
    syncing,
    sync: async () => void (await runAlone(() => keepEventMap(eventId))),
  };
}
