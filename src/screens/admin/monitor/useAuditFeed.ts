import { useEffect, useRef } from 'react';

import { fetchAuditEvents, fetchAuditEventsById, mergeAuditEvents, type AuditEvent } from '@/api/auditFeed';
import { useLive } from '@/contexts/data/useLive';
import { useLoaded } from '@/contexts/data/useLoaded';
import { liveStore } from '@/services/data/liveStore';

const GATHERED_MS = 1000;

const feed = liveStore<AuditEvent[]>({ name: ['audit-feed'], load: fetchAuditEvents, feeds: [] });

/** The newest audit events. Those that arrive within a second are fetched together. */
export function useAuditFeed() {
  const loaded = useLoaded(feed);
  const arrived = useRef(new Set<string>());
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  async function take() {
    timer.current = undefined;
    const ids = [...arrived.current];
    arrived.current.clear();
    const events = await fetchAuditEventsById(ids).catch(() => null);
    // The live connection tells of each event only once, so after a failure the whole feed loads again.
    if (!events) return loaded.refresh();
    if (events.length > 0) feed.change((held) => mergeAuditEvents(held, events));
  }

  useLive({
    name: 'mobile-admin-monitor',
    feeds: [{ table: 'activity_events', event: 'INSERT' }],
    onEvent({ row }) {
      if (!row || row.parent_event_id) return;
      arrived.current.add(row.id as string);
      timer.current ??= setTimeout(() => void take(), GATHERED_MS);
    },
    reload: loaded.refresh,
  });
  return loaded;
}
