import { messageOf, UNREACHABLE_CODE } from '@/lib/text/errorText';
import { randomUuid } from '@/lib/randomUuid';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { UNLESS_TO_GO } from '../charts/openCharts';
import { ACTIVE_INCIDENT_COLUMNS, toActiveIncident, type ActiveIncident } from '../dispatch/activeIncident';

export async function fetchActiveIncident(incidentId: string): Promise<ActiveIncident | null> {
  const { data } = await getDataClient()
    .from('cad_incidents')
    .select(ACTIVE_INCIDENT_COLUMNS)
    .eq('id', incidentId)
    .maybeSingle()
    .throwOnError();
  return data && toActiveIncident(data);
}

/** A line of a call's log. */
export interface IncidentLogEntry {
  id: string;
  action: string;
  actorInitials: string | null;
  unitIdSearchable: string | null;
  /** 'field_note' for what a crew has noted. */
  actionType: string | null;
  loggedAt: string;
}

const LOG_COLUMNS = 'id, action, actor_initials, unit_id_searchable, action_type, logged_at';

const logs = () => getDataClient().from('cad_incident_logs');

type LogRow = {
  id: string;
  action: string;
  actor_initials: string | null;
  unit_id_searchable: string | null;
  action_type: string | null;
  logged_at: string;
};

function toIncidentLogEntry(row: LogRow): IncidentLogEntry {
  return {
    id: row.id,
    action: row.action,
    actorInitials: row.actor_initials,
    unitIdSearchable: row.unit_id_searchable,
    actionType: row.action_type,
    loggedAt: row.logged_at,
  };
}

/** A call's log, the newest line first. */
export async function fetchIncidentLogs(incidentId: string): Promise<IncidentLogEntry[]> {
  const { data } = await logs()
    .select(LOG_COLUMNS)
    .eq('incident_id', incidentId)
    .order('logged_at', { ascending: false })
    .throwOnError();
  return data.map(toIncidentLogEntry);
}

export const incidentLog = (incidentId: string): Read<IncidentLogEntry[]> => ({
  name: ['incident-log', incidentId],
  load: () => fetchIncidentLogs(incidentId),
  follows: [{ table: 'cad_incident_logs', event: 'INSERT', filter: `incident_id=eq.${incidentId}` }],
});

export interface CrewNote {
  /** Made once for the text: sent again, it stays one note. */
  id: string;
  incidentId: string;
  text: string;
  unitIdSearchable: string;
  actorInitials: string;
}

export async function addIncidentNote(note: CrewNote): Promise<IncidentLogEntry> {
  const row = {
    id: note.id,
    incident_id: note.incidentId,
    action: `UNIT ${note.unitIdSearchable}: ${note.text}`,
    action_type: 'field_note',
    unit_id_searchable: note.unitIdSearchable,
    actor_initials: note.actorInitials,
    bubble_synced: false,
  };
  const { data } = await logs()
    .upsert(row, { onConflict: 'id', ignoreDuplicates: true })
    .select(LOG_COLUMNS)
    .maybeSingle()
    .throwOnError();
  return toIncidentLogEntry(
    data ?? (await logs().select(LOG_COLUMNS).eq('id', note.id).single().throwOnError()).data,
  );
}

const TRIED_AGAIN_MS = 5_000;
/** The lines are sent one after another, so that they stand in the order of the unit's steps. */
let lines: Promise<void> = Promise.resolve();

/** Logs a unit's step. Nobody waits for this: it is tried again until the server has answered. */
export function appendMdtStatusLog(
  incidentId: string,
  unitIdSearchable: string,
  status: string,
  actorInitials: string,
): Promise<void> {
  const row = {
    id: randomUuid(),
    incident_id: incidentId,
    action: `UNIT ${unitIdSearchable} ▶ ${status.toUpperCase()}`,
    action_type: status === 'Available' ? 'unit_unassigned' : 'unit_status',
    unit_id_searchable: unitIdSearchable,
    actor_initials: actorInitials,
    bubble_synced: false,
  };
  lines = lines.then(async () => {
    while (!(await isAnswered(row))) await new Promise((done) => setTimeout(done, TRIED_AGAIN_MS));
  });
  return lines;
}

async function isAnswered(row: { id: string; incident_id: string; action: string }): Promise<boolean> {
  const { error } = await logs().upsert(row, { onConflict: 'id', ignoreDuplicates: true });
  if (error?.code === UNREACHABLE_CODE) return false;
  if (error) console.warn('[MDT] appendMdtStatusLog error:', messageOf(error));
  return true;
}

/** An open call, for a tent that takes over its patient. */
export interface OpenIncidentSummary {
  id: string;
  incidentNum: number | null;
  callType: string | null;
  /** Whether a patient's open chart belongs to it. */
  hasChart: boolean;
  /** The chart's legacy id and its record number. */
  chartBubbleId: string | null;
  chartSlug: string | null;
}

/** An event's open calls, the highest number first. */
export async function fetchOpenIncidentsWithCharts(eventId: string): Promise<OpenIncidentSummary[]> {
  const { data: incidents } = await getDataClient()
    .from('cad_incidents')
    .select('id, incident_num, call_type, status')
    .eq('event_id', eventId)
    .neq('status', 'Completed')
    .order('incident_num', { ascending: false })
    .throwOnError();
  const charts = await findOpenCharts(incidents.map(({ id }) => id));
  return incidents.map((row) => {
    const chart = charts.get(row.id);
    return {
      id: row.id,
      incidentNum: row.incident_num,
      callType: row.call_type,
      hasChart: chart !== undefined,
      chartBubbleId: chart?.bubble_id ?? null,
      chartSlug: chart?.slug ?? null,
    };
  });
}

/** A longer list of ids makes an address that servers refuse. */
const IDS_AT_ONCE = 200;

async function findOpenCharts(incidentIds: string[]) {
  const selectCharts = (ids: string[]) =>
    getDataClient()
      .from('chart_cards')
      .select('bubble_id, slug, incident_id')
      .in('incident_id', ids)
      .is('discharge_time', null)
      .or(UNLESS_TO_GO)
      // The last chart of a call is offered to a tent: the newest one whose patient no tent has, if there is one.
      .order('treatment_facility', { nullsFirst: false })
      .order('intake_time', { nullsFirst: true })
      .throwOnError();
  const parts = Array.from({ length: Math.ceil(incidentIds.length / IDS_AT_ONCE) }, (_, part) =>
    selectCharts(incidentIds.slice(part * IDS_AT_ONCE, (part + 1) * IDS_AT_ONCE)),
  );
  const charts = (await Promise.all(parts)).flatMap(({ data }) => data);
  return new Map(charts.map((chart) => [chart.incident_id, chart]));
}
