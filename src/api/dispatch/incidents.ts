import { messageOf } from '../../lib/text/errorText';
import type { Read } from '../../services/data/reads';
import { getDataClient } from '../../services/supabaseData';

/** A call as pickers list it. All texts are there to be searched, so none is null. */
export interface CadIncident {
  /** The legacy id, or the hosted one where there is no other. */
  id: string;
  incidentNum: number | null;
  incidentType: string;
  status: string;
  createdDate: string;
  location: string;
  event: string;
  notes: string;
  /** Who reported it. */
  reportingUnit: string;
  /** Call signs. */
  assignedUnits: string[];
}

const selectIncidents = () =>
  getDataClient()
    .from('cad_incidents')
    .select(
      `id, bubble_id, incident_num, call_type, call_type_label, status, created_at, location, event_id, details, source,
      involved_units`,
    );

type IncidentRow = NonNullable<Awaited<ReturnType<typeof selectIncidents>>['data']>[number];

/** The newest first. */
export async function fetchIncidents(eventId: string, limit = 50): Promise<CadIncident[]> {
  const { data } = await selectIncidents()
    .eq('event_id', eventId)
    .order('created_at', { ascending: false })
    .limit(limit)
    .throwOnError();
  return data.map(toCadIncident);
}

export const eventIncidents = (eventId: string): Read<CadIncident[]> => ({
  name: ['incidents', eventId, 'newest'],
  load: () => fetchIncidents(eventId),
  follows: [{ table: 'cad_incidents', filter: `event_id=eq.${eventId}` }],
});

function toCadIncident(row: IncidentRow): CadIncident {
  return {
    id: row.bubble_id || row.id,
    incidentNum: row.incident_num,
    incidentType: row.call_type_label ?? row.call_type ?? '',
    status: row.status ?? '',
    createdDate: row.created_at ?? '',
    location: row.location ?? '',
    event: row.event_id ?? '',
    notes: row.details ?? '',
    reportingUnit: row.source ?? '',
    assignedUnits: Array.isArray(row.involved_units) ? row.involved_units : [],
  };
}

/** Where an event's times are shown: its venue's zone counts first. Null when it can't be told. */
export async function fetchEventTimeZone(eventId: string): Promise<string | null> {
  const { data, error } = await getDataClient()
    .from('events')
    .select('time_zone, venue:venues!events_venue_fkey (time_zone)')
    .eq('bubble_id', eventId)
    .maybeSingle();
  if (error) console.warn('[Incidents] Could not fetch event tz (non-fatal):', messageOf(error));
  return data?.venue?.time_zone || data?.time_zone || null;
}
