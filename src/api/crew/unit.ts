import type { LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import {
  findUnitOf,
  slotOf,
  tentUnitId,
  trimmed,
  type CrewSlot,
  type CrewUnitRow,
} from '@/services/location/crewUnit';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { getDataClient, hasDataToken } from '@/services/supabaseData';

import type { CrewDataEntry } from '../dispatch/board';

export { slotOf, tentUnitId };

/** The unit on which somebody works. */
export interface AssignedCadUnit {
  /** The hosted row's id. */
  id: string;
  /** The legacy id. */
  bubbleId: string;
  /** The call sign. */
  unitIdSearchable: string;
  unitType: string | null;
  status: string;
  oosReason: string | null;
  /** The hosted id of its call. */
  activeIncidentId: string | null;
  /** The event's legacy id. */
  eventId: string;
  /** Null for somebody who is assigned to the unit, but not on its crew, and in the result of `updateUnitStatusMdt`. */
  crewSlot: CrewSlot | null;
  crew1: string | null;
  crew2: string | null;
  /** Null where only `crew1` and `crew2` tell who is on the unit. */
  crewData: CrewDataEntry[] | null;
  statusChangedAt: string | null;
  oosLocation: string | null;
  oosNotes: string | null;
  post: string | null;
}

/** Where somebody works on a shift. Ids are legacy ones. */
interface Workplace {
  eventId: string | null;
  facilityId: string | null;
  unitId: string | null;
}

/**
 * Finds the unit of a crew member who is checked in to this shift. At a tent it is the tent's own unit, but only while that
 * is out with them. Null if they have no unit. Fails if the server can't be asked. `known` is where the shift was when the
 * phone last heard of it: if that is still so, the answer comes sooner.
 */
export async function resolveUserCadUnit(
  userId: LegacyUserId,
  shiftId: string,
  known?: Workplace,
): Promise<AssignedCadUnit | null> {
  const client = getDataClient();
  const expected = known && findUnitAt(known, userId, shiftId);
  expected?.catch(() => {});
  const [{ data: shift }, { data: person }] = await Promise.all([
    client
      .from('shifts')
      .select('assigned_unit, assigned_facility, event')
      .eq('bubble_id', shiftId)
      .maybeSingle()
      .throwOnError(),
    client.from('users').select('assigned_unit').eq('bubble_user_id', userId).maybeSingle().throwOnError(),
  ]);
  const workplace: Workplace = {
    eventId: trimmed(shift?.event),
    facilityId: trimmed(shift?.assigned_facility),
    unitId: trimmed(shift?.assigned_unit) ?? trimmed(person?.assigned_unit),
  };
  const isAsKnown =
    workplace.eventId === known?.eventId &&
    workplace.facilityId === known.facilityId &&
    (workplace.unitId === known.unitId || workplace.facilityId !== null);
  return isAsKnown ? expected! : findUnitAt(workplace, userId, shiftId);
}

async function findUnitAt(
  workplace: Workplace,
  userId: LegacyUserId,
  shiftId: string,
): Promise<AssignedCadUnit | null> {
  const found = await findUnitOf({ userId, shiftId, ...workplace });
  return found && toAssignedUnit(found.unit, found.crewSlot);
}

function toAssignedUnit(row: CrewUnitRow, crewSlot: CrewSlot | null): AssignedCadUnit {
  return {
    id: row.id,
    bubbleId: row.bubble_id,
    unitIdSearchable: row.unit_id_searchable ?? '',
    unitType: row.unit_type,
    status: row.status,
    oosReason: row.oos_reason,
    activeIncidentId: row.active_incident_id,
    eventId: row.event_id ?? '',
    crewSlot,
    crew1: row.crew_1,
    crew2: row.crew_2,
    crewData: row.crew_data as CrewDataEntry[] | null,
    statusChangedAt: row.status_changed_at,
    oosLocation: row.oos_location,
    oosNotes: row.oos_notes,
    post: row.post,
  };
}

export type UnitStatusResult =
  { ok: true; unit: AssignedCadUnit } | { ok: false; code: string | null; message: string };

/**
 * Sets the unit's status for its crew. The server refuses with "23514" if the status needs a call and the unit has none.
 * `seen` is the `statusChangedAt` that the crew has seen: a unit that has gone on since stays as it is, and is the answer.
 */
export async function updateUnitStatusMdt(
  unitBubbleId: string,
  newStatus: string,
  oosReason?: string,
  seen?: string | null,
): Promise<UnitStatusResult> {
  if (!hasDataToken()) return { ok: false, code: null, message: 'Not signed in.' };
  try {
    const { data } = await sendAgainIfLost(() => {
      const step = getDataClient().rpc('update_unit_status_mdt', {
        p_unit_bubble_id: unitBubbleId,
        p_new_status: newStatus,
        // Nothing in the generated types says that a procedure takes null.
        p_oos_reason: oosReason ?? null!,
      });
      return (seen ? step.setHeader('if-match', `"${seen}"`) : step).throwOnError();
    });
    const row = [data].flat()[0] as CrewUnitRow | undefined;
    if (!row?.id) return { ok: false, code: null, message: 'No unit returned by the server.' };
    return { ok: true, unit: toAssignedUnit(row, null) };
  } catch (error) {
    const { code } = error as { code?: string };
    console.warn('[MDT] Status update failed:', code, messageOf(error));
    return { ok: false, code: code || null, message: messageOf(error) };
  }
}
