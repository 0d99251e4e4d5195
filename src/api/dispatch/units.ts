import type { LegacyUserId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** A dispatch unit of an event, by the ids of the legacy service. */
export interface CadUnit {
  id: string;
  /** The call sign, by which everybody knows the unit. */
  unitIdSearchable: string;
  unitType: string;
  assetType: string;
  status: string;
  crew: LegacyUserId[];
  event: string | null;
  post: string | null;
  /** The call's legacy id, or the hosted one where it has no other. */
  activeIncident: string | null;
  latitude: number | null;
  longitude: number | null;
  lastGpsUpdate: string | null;
  /** How many meal breaks the unit had. */
  mealCounter: number;
}

const MAX_UNITS = 1000;

const selectUnits = () =>
  getDataClient()
    .from('cad_units')
    .select(
      `bubble_id, unit_id_searchable, unit_type, asset_type, status, crew_1, crew_2, event_id, post, active_incident_id,
      active_incident_bubble_id, current_latitude, current_longitude, last_gps_update, meal_counter`,
    );

type UnitRow = NonNullable<Awaited<ReturnType<typeof selectUnits>>['data']>[number];

/** The units of an event, or of all events, sorted by call sign. */
export async function fetchUnits(eventId?: string | null, limit = 50): Promise<CadUnit[]> {
  let query = selectUnits().order('unit_id_searchable').limit(limit);
  if (eventId) query = query.eq('event_id', eventId);
  const { data, error } = await query;
  if (error) throw new Error(`Supabase cad_units query failed: ${error.message}`, { cause: error });
  return data.map(toCadUnit);
}

export const eventUnits = (eventId: string): Read<CadUnit[]> => ({
  name: ['units', eventId],
  load: () => fetchUnits(eventId, MAX_UNITS),
  follows: [{ table: 'cad_units', filter: `event_id=eq.${eventId}` }],
});

/**
 * The units that bring patients, as a chart names them. They aren't followed live, since their positions change all the time
 * and don't matter here.
 */
export const fieldUnits = (eventId: string): Read<CadUnit[]> => ({
  name: ['units', eventId, 'field'],
  load: async () => (await fetchUnits(eventId, MAX_UNITS)).filter((unit) => !isTentGhost(unit)),
  isKept: true,
});

/** Whether this is a tent's own unit. Each tent has one, to which its calls are given. */
export const isTentUnit = (unitId: string) => unitId.startsWith('tent-ghost-');

/** Whether a unit stands for a tent, even if it was created by hand. */
const isTentGhost = ({ id, assetType, status }: CadUnit) =>
  isTentUnit(id) || assetType === 'Medical Tent' || status === 'OOS - Tent Standby';

function toCadUnit(row: UnitRow): CadUnit {
  return {
    id: row.bubble_id ?? '',
    unitIdSearchable: row.unit_id_searchable ?? '',
    unitType: row.unit_type ?? '',
    assetType: row.asset_type ?? '',
    status: row.status ?? '',
    crew: [row.crew_1, row.crew_2].filter((member) => !!member) as LegacyUserId[],
    event: row.event_id,
    post: row.post,
    activeIncident: row.active_incident_bubble_id ?? row.active_incident_id,
    latitude: numberOf(row.current_latitude),
    longitude: numberOf(row.current_longitude),
    lastGpsUpdate: row.last_gps_update,
    mealCounter: row.meal_counter ?? 0,
  };
}

const numberOf = (value: number | string | null) => (value === null ? null : Number(value));

/** The full names of a unit's crew. `leaveOut` is a crew member who knows that they are on it. */
export async function fetchUnitCrew(unitBubbleId: string, leaveOut?: LegacyUserId | null): Promise<string[]> {
  const { data: unit } = await getDataClient()
    .from('cad_units')
    .select('crew_1, crew_2')
    .eq('bubble_id', unitBubbleId)
    .maybeSingle()
    .throwOnError();
  const others = [unit?.crew_1, unit?.crew_2].filter((member) => !!member && member !== leaveOut);
  return fetchFullNames(others as LegacyUserId[]);
}

/**
 * The full names of the people with these ids, in the same order. Ids that belong to nobody are left out, since a unit's
 * slot may hold a shift's id.
 */
export async function fetchFullNames(ids: LegacyUserId[]): Promise<string[]> {
  const people = await findPeople(ids);
  return ids.flatMap((id) => people.get(id)?.full_name?.trim() || []);
}

export interface CrewMember {
  id: LegacyUserId;
  name: string;
  role: string;
}

/** The people with these ids, in the same order. */
export async function fetchCrewMembers(ids: LegacyUserId[]): Promise<CrewMember[]> {
  const people = await findPeople(ids);
  return ids.map((id) => {
    const person = people.get(id);
    const name = person?.full_name || `${person?.first_name ?? ''} ${person?.last_name ?? ''}`.trim();
    return { id, name: name || 'Unknown', role: person?.primary_role || person?.role || '' };
  });
}

async function findPeople(ids: LegacyUserId[]) {
  if (ids.length === 0) return new Map<string | null, never>();
  const { data } = await getDataClient()
    .from('users')
    .select('bubble_user_id, full_name, first_name, last_name, role, primary_role')
    .in('bubble_user_id', ids)
    .throwOnError();
  return new Map(data.map((person) => [person.bubble_user_id, person]));
}
