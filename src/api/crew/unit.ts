import type { LegacyUserId } from '../../lib/ids';
import { messageOf } from '../../lib/text/errorText';
import { findSlotByShift, slotOf, type CrewSlot } from '../../services/location/crewUnit';
import { getDataClient, hasDataToken } from '../../services/supabaseData';

export { slotOf };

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
  /** Null for somebody who is assigned to the unit, but not on its crew. */
  crewSlot: CrewSlot | null;
  statusChangedAt: string | null;
  oosLocation: string | null;
  oosNotes: string | null;
  post: string | null;
}

const COLUMNS =
  'id, bubble_id, unit_id_searchable, unit_type, status, oos_reason, active_incident_id, event_id, crew_1, crew_2, status_changed_at, oos_location, oos_notes, post';
const RESTING = 'OOS - Tent Standby';

const selectUnits = () => getDataClient().from('cad_units').select(COLUMNS);

type UnitRow = NonNullable<Awaited<ReturnType<typeof selectUnits>>['data']>[number];

/**
 * The unit of somebody who is checked in to this shift. At a tent it is the tent's own unit, as long as it is out with
 * them. Null when they work on none; fails when that can't be told.
 */
export async function resolveUserCadUnit(
  userId: LegacyUserId,
  shiftId: string,
): Promise<AssignedCadUnit | null> {
  const client = getDataClient();
  const [{ data: shift }, { data: person }] = await Promise.all([
    client
      .from('shifts')
      .select('assigned_unit, assigned_facility, event')
      .eq('bubble_id', shiftId)
      .maybeSingle()
      .throwOnError(),
    client.from('users').select('assigned_unit').eq('bubble_user_id', userId).maybeSingle().throwOnError(),
  ]);
  const identities = [userId, shiftId];
  const facilityId = trimmed(shift?.assigned_facility);
  if (facilityId) return findTentUnit(facilityId, identities);

  const unitId = trimmed(shift?.assigned_unit) ?? trimmed(person?.assigned_unit);
  const unit =
    (unitId && (await findAssignedUnit(unitId, trimmed(shift?.event), identities))) ||
    (await findUnitByCrew(identities));
  if (!unit) return null;
  return toAssignedUnit(unit, slotOf(unit, identities) ?? (await findSlotByShift(unit, userId)));
}

async function findTentUnit(facilityId: string, identities: string[]): Promise<AssignedCadUnit | null> {
  const { data: unit } = await selectUnits()
    .eq('bubble_id', `tent-ghost-${facilityId}`)
    .maybeSingle()
    .throwOnError();
  const slot = unit && slotOf(unit, identities);
  return slot && unit.status !== RESTING ? toAssignedUnit(unit, slot) : null;
}

async function findAssignedUnit(
  unitId: string,
  eventId: string | null,
  identities: string[],
): Promise<UnitRow | undefined> {
  let query = selectUnits().eq('bubble_id', unitId).order('updated_at', { ascending: false }).limit(5);
  if (eventId) query = query.eq('event_id', eventId);
  const { data: units } = await query.throwOnError();
  return units.find((unit) => slotOf(unit, identities)) ?? units[0];
}

async function findUnitByCrew(identities: string[]): Promise<UnitRow | null> {
  const listed = identities.map((id) => JSON.stringify(id)).join();
  const { data } = await selectUnits()
    .or(`crew_1.in.(${listed}),crew_2.in.(${listed})`)
    .order('updated_at', { ascending: false })
    .limit(1)
    .maybeSingle()
    .throwOnError();
  return data;
}

function toAssignedUnit(row: UnitRow, crewSlot: CrewSlot | null): AssignedCadUnit {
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
    statusChangedAt: row.status_changed_at,
    oosLocation: row.oos_location,
    oosNotes: row.oos_notes,
    post: row.post,
  };
}

const trimmed = (text: string | null | undefined) => text?.trim() || null;

export type UnitStatusResult =
  { ok: true; unit: AssignedCadUnit } | { ok: false; code: string | null; message: string };

/** Steps the unit's status as its crew. The server refuses with "23514" what only a unit with a call can be. */
export async function updateUnitStatusMdt(
  unitBubbleId: string,
  newStatus: string,
  oosReason?: string,
): Promise<UnitStatusResult> {
  if (!hasDataToken()) return { ok: false, code: null, message: 'Not signed in.' };
  const { data, error } = await getDataClient().rpc('update_unit_status_mdt', {
    p_unit_bubble_id: unitBubbleId,
    p_new_status: newStatus,
    // Nothing in the generated types says that a procedure takes null.
    p_oos_reason: oosReason ?? null!,
  });
  if (error) {
    console.warn('[MDT] Status update failed:', error.code, messageOf(error));
    return { ok: false, code: error.code || null, message: error.message };
  }
  const row = [data].flat()[0] as UnitRow | undefined;
  if (!row?.id) return { ok: false, code: null, message: 'No unit returned by the server.' };
  return { ok: true, unit: toAssignedUnit(row, null) };
}
