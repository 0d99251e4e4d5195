import { EventFacts } from '@/api/events/facts';
import type { LegacyUserId } from '@/lib/ids';
import { formatDay } from '@/lib/time/days';
import { allRows } from '@/services/data/allRows';
import type { Feed, LiveChange } from '@/services/data/live';
import { getDataClient } from '@/services/supabaseData';

import { fetchEvents } from '../events/search';

/** The rows of an event's dispatch board, with every column as stored. */
export type CadIncidentRow = Awaited<ReturnType<typeof fetchIncidentRows>>[number];
export type CadUnitRow = Omit<Awaited<ReturnType<typeof fetchUnitRows>>[number], 'crew_data'> & {
  crew_data: CrewDataEntry[] | null;
};

export interface CrewDataEntry {
  bubble_user_id: LegacyUserId;
  name: string;
  checked_in: boolean;
  shift_start: string | null;
  shift_end: string | null;
}

export interface IncidentLocationRow {
  id: string;
  bubble_id: string;
  name: string;
  lat: number | null;
  lng: number | null;
  zone_grid: string | null;
  description: string | null;
  location_type: string | null;
}

export interface IncidentLogRow {
  id: string;
  incident_id: string;
  action: string;
  actor_initials: string | null;
  logged_at: string;
  /** 'field_note' for what a crew has noted. */
  action_type: string | null;
}

/** An event that can be dispatched. */
export interface CadEventChoice {
  id: string;
  /** The event's key everywhere on the board. */
  bubble_id: string;
  name: string;
}

export interface Board {
  incidents: CadIncidentRow[];
  units: CadUnitRow[];
  /** Null when the locations couldn't be loaded: the board works without them. */
  locations: IncidentLocationRow[] | null;
}

/** How long an event can be dispatched after its end, while the crowd leaves and units come back. */
const DISPATCHED_AFTER_END_MS = 12 * 3_600_000;

/** The events that can be dispatched now. The first to start comes first. */
export async function fetchDispatchEvents(): Promise<CadEventChoice[]> {
  const events = await fetchEvents({
    endsAfter: new Date(Date.now() - DISPATCHED_AFTER_END_MS),
    dispatchedOnly: true,
    soonestFirst: true,
    limit: 1000,
  });
  return events.map((event) => ({
    id: event.hostedId,
    bubble_id: event.eventId,
    // The day stands first, since the end of a long name is cut off on small phones.
    name: [dayAmong(event, events), event.eventName ?? 'Untitled Event'].filter(Boolean).join(' · '),
  }));
}

/** An event's day, if others in the list have the same name. Otherwise empty, since the name says enough. */
function dayAmong({ eventName, startDate, timeZone }: EventFacts, events: readonly EventFacts[]): string {
  const isAlone = events.filter((other) => other.eventName === eventName).length === 1;
  return isAlone || !startDate ? '' : formatDay(startDate, 'Mon, Jan 5', timeZone);
}

export async function fetchBoard(eventKey: string): Promise<Board> {
  const [incidents, units, locations] = await Promise.all([
    fetchIncidentRows(eventKey),
    fetchUnitRows(eventKey),
    fetchLocations(eventKey),
  ]);
  return { incidents, units: units as CadUnitRow[], locations };
}

type Crew = Pick<CadUnitRow, 'status' | 'crew_names' | 'crew_1' | 'crew_2'> & { crew_data: unknown };

const EXPECTS_NOBODY = ['OOS - Logged Off', 'OOS - Tent Standby'];

/**
 * Whether a unit is on its tour with nobody on it. If the crew is known only by name, nobody can tell, and the unit counts
 * as manned.
 */
export function isLeftAlone({ status, crew_data, crew_names, crew_1, crew_2 }: Crew): boolean {
  if (EXPECTS_NOBODY.includes(status)) return false;
  const crew = crew_data as CrewDataEntry[] | null;
  return crew ? !crew.some(({ checked_in }) => checked_in) : !(crew_names || crew_1 || crew_2);
}

/** Asks the server to look up who is on the units now. The board works without an answer. */
export async function refreshEventCrews(eventKey: string): Promise<void> {
  await getDataClient().rpc('refresh_all_event_unit_crew', { p_event_id: eventKey });
}

export const boardFeeds = (eventKey: string): Feed[] => [
  { table: 'cad_incidents', filter: `event_id=eq.${eventKey}` },
  { table: 'cad_units', filter: `event_id=eq.${eventKey}` },
  { table: 'incident_locations', filter: `event=eq.${eventKey}` },
];

/**
 * Whether a live row changes neither a unit's status nor its call. Most rows only bring a new position, as dozens of units
 * report it all the time.
 */
export function onlyTellsWhereItIs({ table, row }: LiveChange): boolean {
  if (table !== 'cad_units' || !row) return false;
  const { updated_at, status_changed_at } = row as Partial<Record<string, string>>;
  return Date.parse(updated_at ?? '') - Date.parse(status_changed_at ?? '') > 2_000;
}

/** A call's history, the newest line first. */
export async function fetchIncidentHistory(incidentId: string): Promise<IncidentLogRow[]> {
  const { data } = await getDataClient()
    .from('cad_incident_logs')
    .select('id, incident_id, action, actor_initials, logged_at, action_type')
    .eq('incident_id', incidentId)
    .order('logged_at', { ascending: false })
    .throwOnError();
  return data;
}

function fetchIncidentRows(eventKey: string) {
  return allRows((first, last) =>
    getDataClient()
      .from('cad_incidents')
      .select('*')
      .eq('event_id', eventKey)
      .order('incident_num', { ascending: false })
      .order('id')
      .range(first, last)
      .throwOnError(),
  );
}

function fetchUnitRows(eventKey: string) {
  return allRows((first, last) =>
    getDataClient()
      .from('cad_units')
      .select('*')
      .eq('event_id', eventKey)
      .order('unit_id_searchable')
      .order('id')
      .range(first, last)
      .throwOnError(),
  );
}

async function fetchLocations(eventKey: string): Promise<IncidentLocationRow[] | null> {
  const rows = await allRows((first, last) =>
    getDataClient()
      .from('incident_locations')
      .select('id, bubble_id, name, lat, lng, zone_grid, description, location_type')
      .eq('event', eventKey)
      .order('name')
      .order('id')
      .range(first, last)
      .throwOnError(),
  ).catch(() => null);
  return (
    rows?.flatMap((row) => (row.bubble_id && row.name?.trim() ? { ...row, name: row.name.trim() } : [])) ??
    null
  );
}
