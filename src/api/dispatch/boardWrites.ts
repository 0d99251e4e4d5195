import { getCurrentAuthUserId, getDataClient } from '@/services/supabaseData';

import type { CadIncidentRow, CadUnitRow } from './board';
import { asSeen, orTell, type BoardFailure, unitChanged, unitMoved, unitWentOn } from './boardFailure';
import { isUnitOOS } from './vocabulary';

/** Whether a unit with this status has no call. */
const endsCall = (status: string) =>
  status === 'Available' || status === 'Start of Shift' || isUnitOOS(status);

/**
 * Sets a unit's status, but only while the unit is as the board shows it: it may have been sent to the next call, or its
 * crew may have gone on.
 */
export async function updateUnitStatus(unit: CadUnitRow, status: string): Promise<CadUnitRow> {
  const { active_incident_id: seen, unit_id_searchable: callSign } = unit;
  const failures = {
    title: 'Unable to update unit status',
    refused: {
      title: 'Cannot set that status',
      message: `${callSign} has no active incident, so it can't move to "${status}". Assign it to an incident first.`,
    },
    isExplained: true,
  };
  return orTell(failures, async () => {
    const keepsCall = !endsCall(status);
    const call = keepsCall ? seen : null;
    const update = getDataClient()
      .from('cad_units')
      .update({
        status,
        active_incident_id: call,
        active_incident_bubble_id: keepsCall ? unit.active_incident_bubble_id : null,
        sync_source: 'local',
      })
      .eq('id', unit.id)
      .match(asSeen(unit));
    const { data } = await (
      seen ? update.eq('active_incident_id', seen) : update.is('active_incident_id', null)
    )
      .select()
      .maybeSingle()
      .throwOnError();
    // A tent's unit goes on standby instead, and keeps this status as its reason.
    const isDone = (now: CadUnitRow) =>
      [now.status, now.oos_reason].includes(status) && now.active_incident_id === call;
    return (data as CadUnitRow | null) ?? (await unitIfDone(unit, isDone));
  });
}

/**
 * The unit, if it already is as wanted, because an answer got lost or a colleague had the same idea. Otherwise this fails
 * and says what has happened to the unit.
 */
export async function unitIfDone(
  { id, unit_id_searchable: callSign, active_incident_id: seen }: CadUnitRow,
  isDone: (now: CadUnitRow) => boolean,
  failureOf?: (now: CadUnitRow) => BoardFailure,
): Promise<CadUnitRow> {
  const { data } = await getDataClient().from('cad_units').select().eq('id', id).maybeSingle().throwOnError();
  const now = data as CadUnitRow | null;
  if (now && isDone(now)) return now;
  if (now && failureOf) throw failureOf(now);
  throw now?.active_incident_id === seen ? unitWentOn(callSign) : unitMoved(callSign);
}

export function updateUnitPost(unit: CadUnitRow, text: string): Promise<CadUnitRow> {
  return orTell({ title: 'Unable to update unit post' }, (isAgain) =>
    changeUnit(unit, 'post', text.trim() || null, isAgain),
  );
}

/** Choosing the current mode again clears it. */
export function toggleTransportMode(unit: CadUnitRow, mode: 'supine' | 'seated'): Promise<CadUnitRow> {
  const next = unit.transport_mode === mode ? null : mode;
  return orTell({ title: 'Unable to update transport mode' }, (isAgain) =>
    changeUnit(unit, 'transport_mode', next, isAgain),
  );
}

/** Changes a column of a unit. If this is sent again, it overwrites nothing that a colleague has changed since. */
async function changeUnit(
  unit: CadUnitRow,
  column: 'post' | 'transport_mode',
  value: string | null,
  isAgain: boolean,
): Promise<CadUnitRow> {
  const units = () => getDataClient().from('cad_units');
  const seen = unit[column];
  const change: { post?: string | null; transport_mode?: string | null } = { [column]: value };
  let update = units().update(change).eq('id', unit.id);
  if (isAgain) update = seen === null ? update.is(column, null) : update.eq(column, seen);
  const { data } = await update.select().maybeSingle().throwOnError();
  if (data) return data as CadUnitRow;
  const { data: now } = await units().select().eq('id', unit.id).single().throwOnError();
  if (now[column] !== value) throw unitChanged(unit.unit_id_searchable);
  return now as CadUnitRow;
}

/** Closes a call. Its units stay on it until they are done. */
export function closeIncident(incident: CadIncidentRow): Promise<CadIncidentRow> {
  return orTell({ title: 'Unable to close incident' }, async () => {
    const { data } = await getDataClient()
      .from('cad_incidents')
      .update({ status: 'Completed' })
      .eq('id', incident.id)
      .select()
      .single()
      .throwOnError();
    return data;
  });
}

interface DispatchNote {
  /** Made once for the note, however often it is sent. */
  id: string;
  incidentId: string;
  note: string;
  initials: string;
}

export function addDispatchNote({ id, incidentId, note, initials }: DispatchNote): Promise<void> {
  return orTell({ title: 'Unable to add note', isExplained: true }, () =>
    logByDispatch({ id, incidentId, initials, action: `NOTES: ${note.trim()}`, type: 'notes' }),
  );
}

interface LogLine {
  id: string;
  incidentId: string;
  initials: string;
  action: string;
  type: 'notes' | 'generated';
}

export async function logByDispatch({ id, incidentId, initials, action, type }: LogLine): Promise<void> {
  await getDataClient()
    .from('cad_incident_logs')
    .upsert(
      {
        id,
        incident_id: incidentId,
        action,
        actor_initials: initials,
        actor_id: await getCurrentAuthUserId(),
        action_type: type,
        bubble_synced: false,
      },
      { onConflict: 'id', ignoreDuplicates: true },
    )
    .throwOnError();
}
