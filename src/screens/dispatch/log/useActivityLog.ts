import {
  acknowledgeLogEntry,
  appendEventActivityLogEntry,
  fetchEventActivityAcks,
  fetchEventActivityLog,
  unacknowledgeLogEntry,
  type EventActivityEntry,
} from '@/api/dispatch/activityLog';
import { deriveInitials } from '@/api/dispatch/creation';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { liveStore } from '@/services/data/liveStore';

import { withAck, withEntry, withLive, withoutAck, type ActivityLog } from './activityLog';

const activityLog = (eventId: string) =>
  liveStore<ActivityLog>({
    name: ['event-log', eventId],
    feeds: [
      { table: 'cad_event_activity_log', event: 'INSERT', filter: `event_id=eq.${eventId}` },
      { table: 'cad_event_activity_acks', event: 'INSERT' },
      { table: 'cad_event_activity_acks', event: 'DELETE' },
    ],
    merge: withLive,
    async load() {
      const entries = await fetchEventActivityLog(eventId);
      const manual = entries.filter(({ source }) => source !== 'system');
      return { entries, acks: await fetchEventActivityAcks(manual.map(({ id }) => id)) };
    },
  });

/** An event's activity log, kept up to date, and what users can do with it. */
export function useActivityLog(eventId: string) {
  const { user } = useAuth();
  const userId = user?.userId ?? '';
  const userName = user?.firstName || user?.email || '';
  const store = activityLog(eventId);
  const { data: log, ...loaded } = useLoaded(store);

  async function toggleAck({ id: entryId }: EventActivityEntry): Promise<void> {
    const mine = log?.acks.find((ack) => ack.entry_id === entryId && ack.user_id === userId);
    try {
      if (mine) {
        await store.changeAtOnce(
          (held) => withoutAck(held, mine),
          (held) => withAck(held, mine),
          () => unacknowledgeLogEntry(entryId, userId),
        );
      } else {
        const ack = await acknowledgeLogEntry(entryId, userId, userName, deriveInitials(userName));
        store.change((held) => withAck(held, ack));
      }
    } catch (error) {
      showAlert('Not saved', explainError(error, 'Please try again.'));
    }
  }

  return {
    log,
    userId,
    ...loaded,
    /** Throws if the entry isn't stored. */
    async add(body: string, id: string): Promise<void> {
      const actor = { actorId: userId, actorName: userName, actorInitials: deriveInitials(userName) };
      const entry = await appendEventActivityLogEntry({ id, eventId, body, ...actor });
      store.change((held) => withEntry(held, entry));
    },
    toggleAck,
  };
}
