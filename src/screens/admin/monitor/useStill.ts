import { useState } from 'react';

import type { AuditEvent } from '@/api/auditFeed';

/** While somebody reads the events, new ones wait until they are asked for. */
export function useStill(events: AuditEvent[] | undefined, isReading: boolean) {
  const [held, setHeld] = useState<AuditEvent[]>();
  if (events && isReading !== Boolean(held)) setHeld(isReading ? events : undefined);
  const known = new Set(held?.map(({ id }) => id));
  return {
    shown: held ?? events,
    news: held && events ? events.filter(({ id }) => !known.has(id)) : [],
    showNews: () => setHeld(events),
  };
}
