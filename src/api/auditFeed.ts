import type { Database } from '@sentrova/api';

import { getDataClient } from '@/services/supabaseData';

const COLUMNS =
  'id, occurred_at, trace_id, parent_event_id, kind, action, severity, actor_type, actor_id, client, entity_type, entity_id, summary, correlation_keys, has_payload, actor_display_name, actor_email, actor_bubble_user_id';

type SummaryRow = Database['public']['Views']['activity_events_summary']['Row'];

/** Something that somebody or the system did, as stored. */
export type AuditEvent = { [Column in keyof SummaryRow]: SummaryRow[Column] } & {
  id: string;
  occurred_at: string;
};

const FIRST = 60;
const MOST_HELD = 300;

/** The newest first, without events that another event has caused. */
export async function fetchAuditEvents(): Promise<AuditEvent[]> {
  const { data } = await getDataClient()
    .from('activity_events_top_level')
    .select(COLUMNS)
    .order('occurred_at', { ascending: false })
    .limit(FIRST)
    .throwOnError();
  return data as AuditEvent[];
}

export async function fetchAuditEventsById(ids: readonly string[]): Promise<AuditEvent[]> {
  const { data } = await getDataClient()
    .from('activity_events_summary')
    .select(COLUMNS)
    .in('id', ids.slice(-MOST_HELD))
    .throwOnError();
  return data as AuditEvent[];
}

/** The events of both lists, each of them once, the newest first, up to the number that the feed holds. */
export function mergeAuditEvents(held: readonly AuditEvent[], more: readonly AuditEvent[]): AuditEvent[] {
  const known = new Map([...held, ...more].map((event) => [event.id, event]));
  return [...known.values()]
    .sort((a, b) => Date.parse(b.occurred_at) - Date.parse(a.occurred_at))
    .slice(0, MOST_HELD);
}

/** Whether the event is a change in the database for which no action was recorded. */
export const isOrphan = ({ parent_event_id, kind }: Pick<AuditEvent, 'parent_event_id' | 'kind'>): boolean =>
  !parent_event_id && kind === 'db_change';

export function filterAuditEvents(
  events: readonly AuditEvent[],
  { text, hidesOrphans }: { text: string; hidesOrphans: boolean },
): AuditEvent[] {
  const searched = text.trim().toLowerCase();
  return events
    .filter((event) => !hidesOrphans || !isOrphan(event))
    .filter(({ action, summary, entity_id, actor_id, trace_id }) =>
      [action, summary, entity_id, actor_id, trace_id].some((value) =>
        (value ?? '').toLowerCase().includes(searched),
      ),
    );
}

export function actorLabel({ actor_type, actor_display_name, actor_email }: AuditEvent): string {
  if (actor_type !== 'user') return actor_type ?? '';
  return actor_display_name || actor_email?.split('@')[0] || 'unknown user';
}

export const AUDIT_KIND_LABELS: Record<string, string> = {
  db_change: 'DB',
  edge_action: 'EDGE',
  rpc_action: 'RPC',
  send: 'SEND',
  webhook_in: 'WH-IN',
  webhook_out: 'WH-OUT',
  navigation: 'NAV',
  cron: 'CRON',
  audit_ai_read: 'AI',
  audit_payload_read: 'PAYLOAD',
  audit_payload_denied: 'DENIED',
};

export const AUDIT_KIND_COLORS: Record<string, string> = {
  db_change: '#a78bfa',
  edge_action: '#60a5fa',
  rpc_action: '#60a5fa',
  send: '#34d399',
  webhook_in: '#fbbf24',
  webhook_out: '#fbbf24',
  navigation: '#9ca3af',
  cron: '#9ca3af',
  audit_ai_read: '#f472b6',
  audit_payload_read: '#f472b6',
  audit_payload_denied: '#ef4444',
};

export const AUDIT_SEVERITY_COLORS: Record<string, string> = {
  debug: '#6b7280',
  info: '#22c55e',
  warn: '#f5a623',
  error: '#ef4444',
};
