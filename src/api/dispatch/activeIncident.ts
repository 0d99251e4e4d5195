import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { isLeftAlone } from './board';

/** A call as crews see it. */
export interface ActiveIncident {
  /** The hosted row's id. */
  id: string;
  incidentNum: number;
  /** The event's legacy id. */
  eventId: string;
  callType: string | null;
  callTypeLabel: string | null;
  location: string | null;
  locationLat: number | null;
  locationLng: number | null;
  details: string | null;
  status: string;
  priority: number | null;
  createdAt: string;
  /** The account of the person who took or reported the call. */
  createdBy: string | null;
  /** How the text of the location was made. */
  locationAiSource: string | null;
  /** From 0 to 1. */
  locationAiConfidence: number | null;
  /** Somebody has written the location's text by hand. */
  locationEdited: boolean;
}

const COLUMNS = {
  id: 'id',
  incidentNum: 'incident_num',
  eventId: 'event_id',
  callType: 'call_type',
  callTypeLabel: 'call_type_label',
  location: 'location',
  locationLat: 'location_lat',
  locationLng: 'location_lng',
  details: 'details',
  status: 'status',
  priority: 'priority',
  createdAt: 'created_at',
  createdBy: 'created_by',
  locationAiSource: 'location_ai_source',
  locationAiConfidence: 'location_ai_confidence',
  locationEdited: 'location_edited',
} as const satisfies Record<keyof ActiveIncident, string>;

/** The fields that never change while the call lasts. */
const FIXED: readonly string[] = ['id', 'incidentNum', 'eventId', 'createdAt', 'createdBy'];

export const ACTIVE_INCIDENT_COLUMNS =
  'id, incident_num, event_id, call_type, call_type_label, location, location_lat, location_lng, details, status, priority, created_at, created_by, location_ai_source, location_ai_confidence, location_edited';

export function toActiveIncident(row: object): ActiveIncident {
  return Object.fromEntries(
    Object.entries(COLUMNS).map(([field, column]) => [field, valueOf(field, (row as Row)[column])]),
  ) as unknown as ActiveIncident;
}

type Row = Record<string, unknown>;

function valueOf(field: string, value: unknown): unknown {
  if (field === 'locationEdited') return value === true;
  return value ?? null;
}

/**
 * Takes over a live row of the call. What dispatch has emptied becomes empty here, too. Only columns that the row lacks keep
 * their values.
 */
export function withIncidentChanges(held: ActiveIncident, row: Row): ActiveIncident {
  const told = Object.entries(COLUMNS).filter(
    ([field, column]) => row[column] !== undefined && !FIXED.includes(field),
  );
  return {
    ...held,
    ...Object.fromEntries(told.map(([field, column]) => [field, valueOf(field, row[column])])),
  };
}

/** Whether dispatch has closed the call before its unit met a patient, so that nobody is needed there any more. */
export const isCalledOff = (
  call: Pick<ActiveIncident, 'status'> | null | undefined,
  unitStatus?: string | null,
) => call?.status === 'Completed' && ['Assigned', 'En Route', 'On Scene'].includes(unitStatus ?? '');

/** An event's open calls, the highest number first. */
export async function fetchActiveEventIncidents(eventId: string, limit = 50): Promise<ActiveIncident[]> {
  const { data } = await getDataClient()
    .from('cad_incidents')
    .select(ACTIVE_INCIDENT_COLUMNS)
    .eq('event_id', eventId)
    .neq('status', 'Completed')
    .order('incident_num', { ascending: false })
    .limit(limit)
    .throwOnError();
  return data.map(toActiveIncident);
}

export const activeEventIncidents = (eventId: string): Read<ActiveIncident[]> => ({
  name: ['incidents', eventId, 'open'],
  load: () => fetchActiveEventIncidents(eventId),
  follows: [{ table: 'cad_incidents', filter: `event_id=eq.${eventId}` }],
});

/**
 * By the call's id, the call signs of the units that are on an event's calls now. `involved_units` also names units that
 * have left. It is enough to follow the calls, since a unit that comes or leaves changes its call, too.
 */
export const unitsOnCalls = (eventId: string): Read<Partial<Record<string, string[]>>> => ({
  name: ['incidents', eventId, 'units there'],
  async load() {
    const { data } = await getDataClient()
      .from('cad_units')
      .select('unit_id_searchable, active_incident_id, status, crew_data, crew_names, crew_1, crew_2')
      .eq('event_id', eventId)
      .not('active_incident_id', 'is', null)
      .order('unit_id_searchable')
      .throwOnError();
    const there: Partial<Record<string, string[]>> = {};
    for (const unit of data) {
      const { active_incident_id: call, unit_id_searchable: callSign } = unit;
      if (!callSign) continue;
      (there[call!] ??= []).push(isLeftAlone(unit) ? `${callSign} (nobody checked in)` : callSign);
    }
    return there;
  },
  follows: [{ table: 'cad_incidents', filter: `event_id=eq.${eventId}` }],
  isKept: true,
});
