import type { LegacyUserId } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';

/** A line of a unit's history. People add notes ('manual'); the server writes the rest. */
export interface UnitHistoryEntry {
  id: string;
  /** The unit's hosted row id. */
  unit_id: string;
  event_id: string | null;
  entry_type: string;
  body: string;
  actor_id: LegacyUserId | null;
  /** 'SYS' for what the server has written. */
  actor_initials: string | null;
  logged_at: string;
}

const history = () => getDataClient().from('cad_unit_history_log');

/** A unit's history, the newest line first. */
export async function fetchUnitHistoryLog(unitId: string): Promise<UnitHistoryEntry[]> {
  const { data } = await history()
    .select()
    .eq('unit_id', unitId)
    .order('logged_at', { ascending: false })
    .throwOnError();
  return data;
}

/** The hosted row's id of a unit that is known by its legacy id. */
export async function findUnitRowId(unitBubbleId: string): Promise<string | null> {
  const units = getDataClient().from('cad_units');
  const { data } = await units.select('id').eq('bubble_id', unitBubbleId).maybeSingle().throwOnError();
  return data?.id ?? null;
}

export interface NewUnitNote {
  /** Made once for the text: sent again, it stays one note. */
  id: string;
  /** The unit's hosted row id. */
  unitId: string;
  eventId: string;
  body: string;
  actorId: LegacyUserId;
  actorInitials: string;
}

export async function appendUnitHistoryNote(note: NewUnitNote): Promise<UnitHistoryEntry> {
  const row = {
    id: note.id,
    unit_id: note.unitId,
    event_id: note.eventId,
    entry_type: 'manual',
    body: note.body,
    actor_id: note.actorId,
    actor_initials: note.actorInitials,
  };
  const { data } = await history()
    .upsert(row, { onConflict: 'id', ignoreDuplicates: true })
    .select()
    .maybeSingle()
    .throwOnError();
  return data ?? (await history().select().eq('id', note.id).single().throwOnError()).data;
}
