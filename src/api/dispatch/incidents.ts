import { allRows } from '@/services/data/allRows';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** A call as pickers list it. No text is null, so that pickers can search and show them as they are. */
export interface CadIncident {
  /** The legacy id, or the hosted one where there is no other. */
  id: string;
  /** The hosted id: charts refer to their call by it. */
  recordId: string;
  incidentNum: number | null;
  incidentType: string;
  status: string;
  createdDate: string;
  location: string;
  event: string;
  notes: string;
  /** Who reported the call. */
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

/** An event's calls, the newest first. */
export async function fetchIncidents(eventId: string, limit = 50, start = 0): Promise<CadIncident[]> {
  const { data } = await selectIncidents()
    .eq('event_id', eventId)
    .order('created_at', { ascending: false })
    .range(start, start + limit - 1)
    .throwOnError();
  return data.map(toCadIncident);
}

async function fetchAllIncidents(eventId: string): Promise<CadIncident[]> {
  const incidents = await allRows(async (first, last) => ({
    data: await fetchIncidents(eventId, last - first + 1, first),
  }));
  // A call that comes in between two pages moves others to the next page, where they are listed again.
  return [...new Map(incidents.map((incident) => [incident.id, incident])).values()];
}

/** All calls of an event. */
export const eventIncidents = (eventId: string): Read<CadIncident[]> => ({
  name: ['incidents', eventId, 'all'],
  load: () => fetchAllIncidents(eventId),
  follows: [{ table: 'cad_incidents', filter: `event_id=eq.${eventId}` }],
  isKept: true,
});

function toCadIncident(row: IncidentRow): CadIncident {
  return {
    id: row.bubble_id || row.id,
    recordId: row.id,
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
