import type { LegacyUserId } from '@/lib/ids';
import { allRows } from '@/services/data/allRows';
import { inBatches } from '@/services/data/inBatches';
import { sendInTurn } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

/** A line of an event's running log. */
export interface EventActivityEntry {
  id: string;
  event_id: string;
  body: string;
  /** Written by a person, or by the server about a unit. */
  source: 'manual' | 'system';
  /** Where a manual entry comes from. */
  source_type: string | null;
  actor_id: LegacyUserId | null;
  actor_initials: string | null;
  actor_name: string | null;
  logged_at: string;
}

export interface EventActivityAck {
  id: string;
  entry_id: string;
  user_id: LegacyUserId;
  user_name: string | null;
  user_initials: string | null;
}

const entries = () => getDataClient().from('cad_event_activity_log');
const acks = () => getDataClient().from('cad_event_activity_acks');

/** An event's log, the newest entry first. */
export async function fetchEventActivityLog(eventId: string): Promise<EventActivityEntry[]> {
  const found = await allRows((from, to) =>
    entries()
      .select()
      .eq('event_id', eventId)
      .order('logged_at', { ascending: false })
      .order('id')
      .range(from, to)
      .throwOnError(),
  );
  return found as EventActivityEntry[];
}

export function fetchEventActivityAcks(entryIds: string[]): Promise<EventActivityAck[]> {
  return inBatches(entryIds, async (ids) => ({
    data: await allRows((from, to) =>
      acks().select().in('entry_id', ids).order('created_at').order('id').range(from, to).throwOnError(),
    ),
  }));
}

export interface NewActivityEntry {
  /** Made once for the text: sent again, it stays one entry. */
  id: string;
  eventId: string;
  body: string;
  actorId: LegacyUserId;
  actorInitials: string;
  actorName: string;
  sourceType?: string;
}

export async function appendEventActivityLogEntry({
  id,
  eventId,
  body,
  actorId,
  actorInitials,
  actorName,
  sourceType = 'field_ops',
}: NewActivityEntry): Promise<EventActivityEntry> {
  const row = {
    id,
    event_id: eventId,
    body,
    source: 'manual',
    source_type: sourceType,
    actor_id: actorId,
    actor_initials: actorInitials,
    actor_name: actorName,
  };
  const { data } = await entries()
    .upsert(row, { onConflict: 'id', ignoreDuplicates: true })
    .select()
    .maybeSingle()
    .throwOnError();
  return (data ?? (await entries().select().eq('id', id).single().throwOnError()).data) as EventActivityEntry;
}

/** If the user has acknowledged the entry before, this gives what is stored. */
export async function acknowledgeLogEntry(
  entryId: string,
  userId: LegacyUserId,
  userName: string,
  userInitials: string,
): Promise<EventActivityAck> {
  const row = { entry_id: entryId, user_id: userId, user_name: userName, user_initials: userInitials };
  const { data } = await sendInTurn(`log entry ${entryId}`, () =>
    acks()
      .upsert(row, { onConflict: 'entry_id,user_id', ignoreDuplicates: true })
      .select()
      .maybeSingle()
      .throwOnError(),
  );
  if (data) return data;
  return (await acks().select().match({ entry_id: entryId, user_id: userId }).single().throwOnError()).data;
}

export async function unacknowledgeLogEntry(entryId: string, userId: LegacyUserId): Promise<void> {
  await sendInTurn(`log entry ${entryId}`, () =>
    acks().delete().match({ entry_id: entryId, user_id: userId }).throwOnError(),
  );
}
