import type { HostedClient } from './client';
import type { Json } from './database.types';

export interface EventSettingsUpdate {
  event_bubble_id: string;
  /** The new values, by column. */
  patch: Record<string, Json>;
  /**
   * The values that the user saw when they made the change. If somebody else has changed one of these since, nothing is
   * changed.
   */
  as_read?: Record<string, Json>;
  /** A change that is sent again with the same key is made only once. */
  idempotency_key?: string;
  /** When the user made the change on their phone. */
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

/** Changes settings of one event. Never throws: the result says what went wrong. */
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

/** The client wraps the original error, whose message says more. */
function messageOf(error: unknown): string {
  const { context, message } = (error ?? {}) as { context?: { message?: string }; message?: string };
  return context?.message || message || 'unknown';
}

/** When the server refuses, the client's error holds the raw response as its `context`. */
async function readRefusal(error: unknown): Promise<EventSettingsResult | null> {
  try {
    const body = (await (error as { context: Response }).context.json()) as EventSettingsResult | null;
    return body?.error ? body : null;
  } catch {
    return null;
  }
}

/** The changes of an event's settings, with who made them, the newest first. Fails when they can't be read. */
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
  // If the names can't be read, the changes are shown without them.
  const { data } = await client.from('users').select('auth_user_id, full_name').in('auth_user_id', actors);
  return new Map(data?.map(({ auth_user_id, full_name }) => [auth_user_id, full_name]));
}
