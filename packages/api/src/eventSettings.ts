import type { HostedClient } from './client';
import type { Json } from './database.types';

export interface EventSettingsUpdate {
  /** The event's legacy id. */
  event_bubble_id: string;
  /** New values by column. */
  patch: Record<string, Json>;
  /** What settings said when this was decided. Where somebody else has changed one since, nothing is changed. */
  as_read?: Record<string, Json>;
  /** The same change sent twice is made once. */
  idempotency_key?: string;
  /** When it was changed on the phone. */
  client_event_time?: string;
}

export interface EventSettingsResult {
  ok: boolean;
  error?: { code: string; message: string };
}

export interface EventSettingsAuditEntry {
  id: string;
  event_bubble_id: string;
  actor_auth_user_id: string | null;
  /** The changed column. */
  field: string;
  old_value: Json;
  new_value: Json;
  server_event_time: string;
  actor_name: string | null;
}

/** Changes settings of one event. Never fails: the result says why nothing was changed. */
export async function updateEventSettings(
  client: HostedClient,
  { event_bubble_id, patch, as_read, idempotency_key, client_event_time }: EventSettingsUpdate,
): Promise<EventSettingsResult> {
  const body = {
    event_bubble_id,
    patch,
    as_read,
    idempotency_key: idempotency_key ?? newKey(),
    client_event_time: client_event_time ?? new Date().toISOString(),
  };
  try {
    const { data, error } = await client.functions.invoke<EventSettingsResult>('event-settings-update', {
      body,
    });
    if (error) return (await readRefusal(error)) ?? refusal('network_error', messageOf(error));
    return data || refusal('empty_response', 'no data');
  } catch (error) {
    return refusal('network_error', messageOf(error));
  }
}

function newKey(): string {
  const { crypto } = globalThis as { crypto?: { randomUUID?: () => string } };
  return crypto?.randomUUID?.() ?? `es-${Date.now()}-${Math.random()}`;
}

const refusal = (code: string, message: string): EventSettingsResult => ({
  ok: false,
  error: { code, message },
});

/** The client wraps what went wrong on the way. */
function messageOf(error: unknown): string {
  const { context, message } = (error ?? {}) as { context?: { message?: string }; message?: string };
  return context?.message || message || 'unknown';
}

/** With a failure status, the client hands over the raw response as the error's context. */
async function readRefusal(error: unknown): Promise<EventSettingsResult | null> {
  try {
    const body = (await (error as { context: Response }).context.json()) as EventSettingsResult | null;
    return body?.error ? body : null;
  } catch {
    return null;
  }
}

/** Who changed which setting, the newest first. Fails when it can't be read. */
export async function fetchEventSettingsAudit(
  client: HostedClient,
  eventId: string,
  limit = 30,
): Promise<EventSettingsAuditEntry[]> {
  const { data: entries } = await client
    .from('event_settings_events')
    .select('id, event_bubble_id, actor_auth_user_id, field, old_value, new_value, server_event_time')
    .eq('event_bubble_id', eventId)
    .order('server_event_time', { ascending: false })
    .limit(limit)
    .throwOnError();
  const names = await fetchNames(client, [
    ...new Set(entries.flatMap(({ actor_auth_user_id: actor }) => actor ?? [])),
  ]);
  return entries.map((entry) => ({
    ...entry,
    actor_name: names.get(entry.actor_auth_user_id) || null,
  }));
}

async function fetchNames(
  client: HostedClient,
  actors: string[],
): Promise<Map<string | null, string | null>> {
  if (actors.length === 0) return new Map();
  // Without the names the changes still tell something.
  const { data } = await client.from('users').select('auth_user_id, full_name').in('auth_user_id', actors);
  return new Map(data?.map(({ auth_user_id, full_name }) => [auth_user_id, full_name]));
}
