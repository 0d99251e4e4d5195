import type { LegacyUserId } from '@/lib/ids';

import { getOwnClient } from '../supabaseData';

export type CrewSlot = 'crew_1' | 'crew_2';

/** The dispatch unit whose position is reported by the crew member's phone. */
export interface CrewUnit {
  cadUnitId: string;
  /** The unit's legacy id. */
  bubbleUnitId: string;
  crewSlot: CrewSlot | null;
  /** The crew member's name for dispatch. */
  displayName: string | null;
}

/** Found in place of a unit when the crew member doesn't work on the shift, or no longer does. */
export const OFF_DUTY = 'off duty';

interface Slots {
  crew_1: string | null;
  crew_2: string | null;
}

/** Reads dispatch's units, with all that crews are shown of them. */
export const selectCrewUnits = () =>
  getOwnClient()
    .from('cad_units')
    .select(
      'id, bubble_id, unit_id_searchable, unit_type, status, oos_reason, active_incident_id, event_id, crew_1, crew_2, crew_data, status_changed_at, oos_location, oos_notes, post',
    );

export type CrewUnitRow = NonNullable<Awaited<ReturnType<typeof selectCrewUnits>>['data']>[number];

/** The unit of a crew member on a shift. Null while the shift has none. Fails when the server can't be asked. */
export async function findCrewUnit(
  userId: LegacyUserId,
  shiftId: string,
  expectedUnitId: string | null,
): Promise<CrewUnit | typeof OFF_DUTY | null> {
  const client = getOwnClient();
  const [shift, person] = await Promise.all([
    client
      .from('shifts')
      .select('assigned_unit, assigned_facility, provider, event, status, clock_in, clock_out')
      .eq('bubble_id', shiftId)
      .maybeSingle()
      .throwOnError(),
    client
      .from('users')
      .select('display_name, full_name, first_name, last_name, assigned_unit')
      .eq('bubble_user_id', userId)
      .maybeSingle(),
  ]);
  if (shift.data && !worksOn(shift.data, userId)) return OFF_DUTY;

  const found = await findUnitOf({
    userId,
    shiftId,
    eventId: trimmed(shift.data?.event),
    facilityId: trimmed(shift.data?.assigned_facility),
    unitId: trimmed(shift.data?.assigned_unit) ?? expectedUnitId ?? trimmed(person.data?.assigned_unit),
  });
  if (!found) return null;
  return {
    cadUnitId: found.unit.id,
    bubbleUnitId: found.unit.bubble_id,
    crewSlot: found.crewSlot,
    displayName: person.data && nameOf(person.data),
  };
}

/** The legacy id of a tent's own unit, with which the tent's crew goes out. */
export const tentUnitId = (facilityId: string) => `tent-ghost-${facilityId}`;

interface Assignment {
  userId: LegacyUserId;
  shiftId: string;
  eventId: string | null;
  /** The legacy id of the tent where the crew member works. */
  facilityId: string | null;
  /** The legacy id of the unit to which the crew member is assigned. */
  unitId: string | null;
}

const RESTING = 'OOS - Tent Standby';

/**
 * The unit to which a crew member is assigned, or else the unit that has them in its crew. If they work in a tent, it is the
 * tent's own unit, but only while that is out with them.
 */
export async function findUnitOf({
  userId,
  shiftId,
  eventId,
  facilityId,
  unitId,
}: Assignment): Promise<{ unit: CrewUnitRow; crewSlot: CrewSlot | null } | null> {
  const identities: [LegacyUserId, string] = [userId, shiftId];
  if (facilityId) {
    const tent = await findAssignedUnit(tentUnitId(facilityId), null, identities);
    const crewSlot = tent && slotOf(tent, identities);
    return crewSlot && tent.status !== RESTING ? { unit: tent, crewSlot } : null;
  }
  const unit =
    (unitId && (await findAssignedUnit(unitId, eventId, identities))) ||
    (await findUnitByCrew(eventId, identities));
  if (!unit) return null;
  return { unit, crewSlot: slotOf(unit, identities) ?? (await findSlotByShift(unit, userId)) };
}

export async function isOutOfService(cadUnitId: string): Promise<boolean> {
  const units = getOwnClient().from('cad_units');
  const { data } = await units.select('status').eq('id', cadUnitId).maybeSingle();
  return data?.status.includes('OOS') ?? false;
}

function worksOn(
  shift: { provider: string | null; status: string; clock_in: string | null; clock_out: string | null },
  userId: LegacyUserId,
): boolean {
  const isOver = shift.clock_out !== null || shift.status === 'Completed' || shift.status === 'Cancelled';
  return shift.clock_in !== null && !isOver && (shift.provider === null || shift.provider === userId);
}

/**
 * Finds a unit by its legacy id. A unit may have a row for each event: the row with this crew member comes first, then the
 * latest.
 */
async function findAssignedUnit(unitId: string, eventId: string | null, identities: string[]) {
  let query = selectCrewUnits().eq('bubble_id', unitId).order('updated_at', { ascending: false });
  if (eventId) query = query.eq('event_id', eventId);
  const { data: units } = await query.limit(5).throwOnError();
  return units.find((unit) => slotOf(unit, identities)) ?? units[0];
}

/**
 * Finds the unit that has the crew member in its crew. It is looked for at this event, since a unit of an earlier event may
 * still name them, and even have a call. A unit where they are due but haven't checked in doesn't count.
 */
async function findUnitByCrew(eventId: string | null, identities: [LegacyUserId, shiftId: string]) {
  const listed = identities.map((id) => JSON.stringify(id)).join();
  const isDue = JSON.stringify([{ bubble_user_id: identities[0], checked_in: false }]);
  const units = selectCrewUnits()
    .or(`crew_1.in.(${listed}),crew_2.in.(${listed})`)
    .or(`crew_data.is.null,crew_data.not.cs.${JSON.stringify(isDue)}`);
  const { data } = await (eventId ? units.eq('event_id', eventId) : units)
    .order('updated_at', { ascending: false })
    .limit(1)
    .maybeSingle()
    .throwOnError();
  return data;
}

/** A slot holds the crew member's id or that of a shift. */
export function slotOf({ crew_1, crew_2 }: Slots, identities: string[]): CrewSlot | null {
  if (crew_1 && identities.includes(crew_1)) return 'crew_1';
  if (crew_2 && identities.includes(crew_2)) return 'crew_2';
  return null;
}

/** Finds the crew member's slot if it holds another shift of theirs. */
async function findSlotByShift({ crew_1, crew_2 }: Slots, userId: LegacyUserId): Promise<CrewSlot | null> {
  const shiftIds = [crew_1, crew_2].filter((id) => id !== null);
  if (shiftIds.length === 0) return null;
  const { data } = await getOwnClient()
    .from('shifts')
    .select('bubble_id')
    .in('bubble_id', shiftIds)
    .eq('provider', userId)
    .throwOnError();
  return slotOf(
    { crew_1, crew_2 },
    data.map((shift) => shift.bubble_id),
  );
}

function nameOf(person: {
  display_name: string | null;
  full_name: string | null;
  first_name: string | null;
  last_name: string | null;
}): string | null {
  const { display_name, full_name, first_name, last_name } = person;
  return display_name || full_name || [first_name, last_name].filter(Boolean).join(' ') || null;
}

export const trimmed = (text: string | null | undefined) => text?.trim() || null;
