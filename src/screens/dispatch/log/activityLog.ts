import type { EventActivityAck, EventActivityEntry } from '@/api/dispatch/activityLog';
import type { LiveChange } from '@/services/data/live';

export interface ActivityLog {
  /** The newest first. */
  entries: readonly EventActivityEntry[];
  acks: readonly EventActivityAck[];
}

export const withEntry = (log: ActivityLog, entry: EventActivityEntry): ActivityLog =>
  log.entries.some(({ id }) => id === entry.id) ? log : { ...log, entries: [entry, ...log.entries] };

export const withAck = (log: ActivityLog, ack: EventActivityAck): ActivityLog =>
  log.acks.some(({ id }) => id === ack.id) ? log : { ...log, acks: [...log.acks, ack] };

/** `gone` may hold the id of the withdrawn acknowledgement, or only whose it was. */
export function withoutAck(log: ActivityLog, gone: Partial<EventActivityAck>): ActivityLog {
  if (!gone.entry_id) return log;
  const isGone = (ack: EventActivityAck) =>
    ack.entry_id === gone.entry_id && (gone.id ? ack.id === gone.id : ack.user_id === gone.user_id);
  return { ...log, acks: log.acks.filter((ack) => !isGone(ack)) };
}

export function withLive(log: ActivityLog, { table, event, row, old }: LiveChange): ActivityLog {
  if (table === 'cad_event_activity_log') return withEntry(log, row as unknown as EventActivityEntry);
  if (event === 'INSERT') return withAck(log, row as unknown as EventActivityAck);
  return withoutAck(log, old as Partial<EventActivityAck>);
}
