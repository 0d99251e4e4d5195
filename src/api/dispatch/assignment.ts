import { getDataClient } from '@/services/supabaseData';

import type { CadIncidentRow, CadUnitRow } from './board';
import { asSeen, BoardFailure, orTell } from './boardFailure';
import { unitIfDone } from './boardWrites';

/** The statuses from which a waiting unit can be sent to a call. */
const FREE_STATUSES = ['Available', 'Start of Shift'];
const MAX_TRIES = 5;

/**
 * Sends a unit to a call, from its old call or from where it waits. The unit moves only if it is still where this board
 * shows it, so of two dispatchers only one wins.
 */
export async function assignUnit(
  unit: CadUnitRow,
  incident: CadIncidentRow,
): Promise<{ unit: CadUnitRow; incident: CadIncidentRow }> {
  const { active_incident_id: seen, unit_id_searchable: callSign } = unit;
  const failures = {
    title: 'Unable to assign unit',
    refused: {
      title: 'Cannot assign unit',
      message: `Couldn't link ${callSign} to that incident — it may have just closed. Refreshing the board.`,
    },
    isExplained: true,
    isStale: true,
  };
  return orTell(failures, async (isAgain) => {
    if (seen === incident.id) throw unitTaken(unit);
    const isThere = (now: CadUnitRow) => now.active_incident_id === incident.id;
    const failure = seen || isAgain ? undefined : unitTaken;
    return {
      unit: (await claim(unit, incident, isAgain)) ?? (await unitIfDone(unit, isThere, failure)),
      incident: await changeInvolved(incident, (units) =>
        units.includes(callSign!) ? units : [...units, callSign!],
      ),
    };
  });
}

async function claim(
  unit: CadUnitRow,
  incident: CadIncidentRow,
  isAgain: boolean,
): Promise<CadUnitRow | null> {
  const update = getDataClient()
    .from('cad_units')
    .update({
      status: 'Assigned',
      active_incident_id: incident.id,
      active_incident_bubble_id: incident.bubble_id,
      sync_source: 'local',
    })
    .eq('id', unit.id)
    // A unit that is on a call may have reached its patient since. Then it stays there.
    .match(isAgain || unit.active_incident_id ? asSeen(unit) : {});
  const expected = unit.active_incident_id
    ? update.eq('active_incident_id', unit.active_incident_id)
    : update.is('active_incident_id', null).in('status', FREE_STATUSES);
  return (await expected.select().maybeSingle().throwOnError()).data as CadUnitRow | null;
}

function unitTaken({
  unit_id_searchable: callSign,
  status,
  active_incident_id: call,
}: CadUnitRow): BoardFailure {
  const reason =
    call || FREE_STATUSES.includes(status)
      ? "was taken by another call — it wasn't assigned. Refreshing the board."
      : `is out of service (${status.replace('OOS - ', '')}) — it wasn't assigned.`;
  return new BoardFailure('Unit unavailable', `${callSign} ${reason}`, true);
}

/** Takes a unit off its call. `incident` is null if the board doesn't have that call. */
export async function unassignUnit(
  unit: CadUnitRow,
  incident: CadIncidentRow | null,
): Promise<{ unit: CadUnitRow; incident: CadIncidentRow | null }> {
  const { active_incident_id: seen, unit_id_searchable: callSign } = unit;
  if (!seen) return { unit, incident };
  const failures = {
    title: 'Unable to unassign unit',
    refused: { message: `Couldn't clear ${callSign}. Refreshing the board.` },
    isExplained: true,
  };
  return orTell(failures, async () => {
    const { data: cleared } = await getDataClient()
      .from('cad_units')
      .update({
        status: 'Available',
        active_incident_id: null,
        active_incident_bubble_id: null,
        sync_source: 'local',
      })
      .eq('id', unit.id)
      .eq('active_incident_id', seen)
      .match(asSeen(unit))
      .select()
      .maybeSingle()
      .throwOnError();
    // The unit needn't be available: without a call a tent's unit goes on standby, and a unit whose crew has gone home is
    // logged off.
    const isDone = (now: CadUnitRow) => now.active_incident_id === null;
    return {
      unit: (cleared as CadUnitRow | null) ?? (await unitIfDone(unit, isDone)),
      incident:
        incident && (await changeInvolved(incident, (units) => units.filter((one) => one !== callSign))),
    };
  });
}

/**
 * Changes the list of a call's units. Two dispatchers may do so at once, so the list is written only if it is still the one
 * that was read.
 */
async function changeInvolved(
  incident: CadIncidentRow,
  change: (units: string[]) => string[],
): Promise<CadIncidentRow> {
  const incidents = () => getDataClient().from('cad_incidents');
  for (let tries = 0; tries < MAX_TRIES; tries++) {
    const { data: now } = await incidents().select().eq('id', incident.id).single().throwOnError();
    const seen = now.involved_units as string[] | null;
    const wanted = change(seen ?? []);
    // The list may be right already, since the server itself adds a unit that is sent to a call.
    if (wanted.length === seen?.length) return now;
    const update = incidents().update({ involved_units: wanted }).eq('id', incident.id);
    const { data: written } = await (
      seen ? update.filter('involved_units', 'eq', arrayLiteral(seen)) : update.is('involved_units', null)
    )
      .select()
      .maybeSingle()
      .throwOnError();
    if (written) return written;
  }
  throw new Error('The list of units kept changing');
}

const arrayLiteral = (texts: string[]) => `{${texts.map((text) => JSON.stringify(text)).join()}}`;
