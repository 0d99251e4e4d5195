import { useEffect, useEffectEvent, useRef, useState } from 'react';

import {
  acknowledgeLogEntry,
  appendEventActivityLogEntry,
  fetchEventActivityAcks,
  fetchEventActivityLog,
  unacknowledgeLogEntry,
  type EventActivityEntry,
} from '@/api/dispatch/activityLog';
import { deriveInitials } from '@/api/dispatch/creation';
import { useConnected } from '@/contexts/data/useConnected';
import { useLive } from '@/contexts/data/useLive';
import { useAuth } from '@/contexts/session/AuthProvider';
import { explainError, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import { withAck, withEntry, withLive, withoutAck, type ActivityLog } from './activityLog';

type Change = (log: ActivityLog) => ActivityLog;

/** An event's running log: live, and with what one does to it. */
export function useActivityLog(eventId: string) {
  const { user } = useAuth();
  const userId = user?.userId ?? '';
  const userName = user?.firstName || user?.email || '';
  const [log, setLog] = useState<ActivityLog>();
  const [hasFailed, setFailed] = useState(false);
  const [isRefreshing, setRefreshing] = useState(false);
  const [loadedAt, setLoadedAt] = useState<Date | null>(null);
  const isConnected = useConnected();
  /** What happens while the log is read may not be in the answer yet. */
  const duringLoad = useRef<Change[]>([]);

  function change(made: Change): void {
    duringLoad.current.push(made);
    setLog((held) => held && made(held));
  }

  async function load(): Promise<void> {
    duringLoad.current = [];
    try {
      const entries = await fetchEventActivityLog(eventId);
      const manual = entries.filter(({ source }) => source !== 'system');
      const acks = await fetchEventActivityAcks(manual.map(({ id }) => id));
      setLog(duringLoad.current.reduce((read, made) => made(read), { entries, acks } as ActivityLog));
      setLoadedAt(new Date());
      setFailed(false);
    } catch (error) {
      console.warn('[EventLog] The log did not load:', messageOf(error));
      setFailed(true);
    }
  }
  const start = useEffectEvent(() => void load());
  useEffect(() => start(), [eventId]);

  useLive({
    name: `event-log:${eventId}`,
    feeds: [
      { table: 'cad_event_activity_log', event: 'INSERT', filter: `event_id=eq.${eventId}` },
      { table: 'cad_event_activity_acks', event: 'INSERT' },
      { table: 'cad_event_activity_acks', event: 'DELETE' },
    ],
    onEvent: (event) => change((held) => withLive(held, event)),
    reload: load,
  });

  async function toggleAck({ id: entryId }: EventActivityEntry): Promise<void> {
    const mine = log?.acks.find((ack) => ack.entry_id === entryId && ack.user_id === userId);
    if (mine) change((held) => withoutAck(held, mine));
    try {
      if (mine) return await unacknowledgeLogEntry(entryId, userId);
      const ack = await acknowledgeLogEntry(entryId, userId, userName, deriveInitials(userName));
      change((held) => withAck(held, ack));
    } catch (error) {
      if (mine) change((held) => withAck(held, mine));
      showAlert('Not saved', explainError(error, 'Please try again.'));
    }
  }

  return {
    log,
    userId,
    hasFailed,
    isRefreshing,
    /** When what shows was read, if it may have changed since. */
    oldSince: isConnected && !hasFailed ? null : loadedAt,
    async refresh() {
      setRefreshing(true);
      await load();
      setRefreshing(false);
    },
    /** Throws when it isn't stored. */
    async add(body: string, id: string): Promise<void> {
      const actor = { actorId: userId, actorName: userName, actorInitials: deriveInitials(userName) };
      const entry = await appendEventActivityLogEntry({ id, eventId, body, ...actor });
      change((held) => withEntry(held, entry));
    },
    toggleAck,
  };
}
