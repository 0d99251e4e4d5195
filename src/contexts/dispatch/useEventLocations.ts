import { useEffect, useState } from 'react';

import {
  eventMap,
  loadCachedLocations,
  type EventLocation,
  type EventMap,
  type EventZone,
} from '@/api/dispatch/eventLocations';

import { useLoaded } from '../data/useLoaded';

interface EventLocations {
  locations: EventLocation[];
  zones: EventZone[];
  /** There is nothing to show yet. */
  loading: boolean;
  syncing: boolean;
  /** Reads the map again, for use without a network. What the phone has stays until that is done. */
  sync(): void;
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

  const map = loaded.data ?? (cached?.eventId === eventId ? cached.map : undefined);
  return {
    ...(map ?? NOTHING),
    loading: !map && !loaded.failed,
    syncing: loaded.isRefreshing,
    sync: loaded.refresh,
  };
}
