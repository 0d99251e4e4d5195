import { mapRowToCard, type ChartCard } from '@/api/charts/eventCharts';
import { isLeftAlone, onlyTellsWhereItIs } from '@/api/dispatch/board';
import { fetchFacilities, type MedicalFacility } from '@/api/facilities';
import type { AccountId, LegacyUserId } from '@/lib/ids';
import { inBatches } from '@/services/data/inBatches';
import { mayList, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

// Things that the user should act on now. Each kind is loaded by itself, and can fail by itself.

/** The hours of a shift from which the provider hasn't checked out. */
export interface UnfinishedHours {
  timesheetId: string;
  shiftBubbleId: string;
  /** Whether the system has ended the shift, so that somebody has to look at the hours. */
  wasClosedBySystem: boolean;
  checkInTime: string;
  scheduledEnd: string | null;
  eventName: string | null;
  timeZone: string | null;
}

export const unfinishedHours = (userId: AccountId, providerId: LegacyUserId): Read<UnfinishedHours[]> => ({
  name: ['timesheets', userId, 'unfinished'],
  load: fetchUnfinishedHours,
  follows: [
    { table: 'timesheets', filter: `contractor=eq.${userId}` },
    // The office may extend the shift.
    { table: 'shifts', filter: `provider=eq.${providerId}` },
  ],
  isKept: true,
});

async function fetchUnfinishedHours(): Promise<UnfinishedHours[]> {
  const { data } = await getDataClient().rpc('get_my_unfinished_hours').throwOnError();
  return data.map((row) => ({
    timesheetId: row.timesheet_id,
    shiftBubbleId: row.shift_id,
    wasClosedBySystem: row.was_closed_by_system,
    checkInTime: row.check_in_time,
    scheduledEnd: row.scheduled_end,
    eventName: row.event_name,
    timeZone: row.time_zone,
  }));
}

/** The tent where the user takes over patients. */
export interface Tent {
  eventId: string;
  facilityName: string;
  /** Its place on the event's map. */
  locationId: string | null;
}

/** A unit that brings a patient to a tent, works a call at it, or has a patient aboard and nobody knows where to. */
export interface IncomingUnit {
  id: string;
  unitLabel: string;
  unitStatus: string;
  direction: 'inbound' | 'pickup' | 'unknown';
  incidentNum: number | null;
  since: string | null;
}

const INBOUND_UNIT_STATUSES = ['Transporting', 'Arrival'];
const PICKUP_UNIT_STATUSES = ['En Route', 'On Scene', 'Patient Contact'];

export const incomingUnits = (tent: Tent): Read<IncomingUnit[]> => ({
  name: ['units', tent.eventId, 'for a tent', tent.facilityName, tent.locationId],
  load: () => fetchIncomingUnits(tent),
  follows: [
    { table: 'cad_units', event: 'UPDATE', filter: `event_id=eq.${tent.eventId}` },
    { table: 'cad_incidents', event: 'UPDATE', filter: `event_id=eq.${tent.eventId}` },
  ],
  take: onlyTellsWhereItIs,
});

async function fetchIncomingUnits({ eventId, facilityName, locationId }: Tent): Promise<IncomingUnit[]> {
  const client = getDataClient();
  const { data: units } = await client
    .from('cad_units')
    .select(
      'id, unit_id_searchable, status, active_incident_id, status_changed_at, crew_data, crew_names, crew_1, crew_2',
    )
    .eq('event_id', eventId)
    .in('status', [...INBOUND_UNIT_STATUSES, ...PICKUP_UNIT_STATUSES])
    .not('active_incident_id', 'is', null)
    .throwOnError();
  const incidents = await inBatches(
    units.map((unit) => unit.active_incident_id),
    (ids) =>
      client
        .from('cad_incidents')
        .select('id, incident_num, disposition, destination_facility, location_id')
        .in('id', ids)
        .neq('status', 'Completed')
        .throwOnError(),
  );
  const byId = new Map(incidents.map((incident) => [incident.id, incident]));
  return units.flatMap((unit) => {
    const incident = byId.get(unit.active_incident_id ?? '');
    // A call has a disposition once a patient of it is taken over. Another unit may still bring the next.
    const bringsPatient =
      unit.status === 'Transporting' || (unit.status === 'Arrival' && !incident?.disposition);
    const isInbound = bringsPatient && incident?.destination_facility === facilityName;
    const isHere = locationId !== null && incident?.location_id === locationId;
    const isAtTent = isHere && PICKUP_UNIT_STATUSES.includes(unit.status) && !isLeftAlone(unit);
    // Without a destination, the unit may come to this tent or go to a hospital.
    const mayCome = bringsPatient && !isHere && !incident?.destination_facility;
    if (!incident || !(isInbound || isAtTent || mayCome)) return [];
    return {
      id: unit.id,
      unitLabel: unit.unit_id_searchable ?? 'Unit',
      unitStatus: unit.status,
      direction: isInbound ? 'inbound' : isAtTent ? 'pickup' : 'unknown',
      incidentNum: incident.incident_num,
      since: unit.status_changed_at,
    };
  });
}

/** How far back a guardian's answer is news. */
const GUARDIAN_AUTH_WINDOW_MS = 4 * 3_600_000;

/** The minors of a tent whose guardians have just answered. */
export const guardianAnswers = (
  eventId: string,
  facilityId: string,
  userId: LegacyUserId,
): Read<ChartCard[]> => ({
  name: ['charts', eventId, 'guardians answered', facilityId],
  async load() {
    const { data } = await getDataClient()
      .from('chart_cards')
      .select('*')
      .eq('event_id', eventId)
      .eq('treatment_facility', facilityId)
      .eq('minor', true)
      .eq('guardian->>status', 'completed')
      .gt('guardian->>completed_at', new Date(Date.now() - GUARDIAN_AUTH_WINDOW_MS).toISOString())
      .throwOnError();
    return data.map((row) => mapRowToCard(row, userId));
  },
  // This follows the whole event: a filter for the tent would miss a patient who is moved to another one.
  follows: [{ table: 'chart_cards', filter: `event_id=eq.${eventId}` }],
  take: (change) =>
    !(change.row?.minor && change.row.treatment_facility === facilityId) &&
    !mayList<ChartCard>(guardianAnswers(eventId, facilityId, userId).name, change, ({ id }) => id),
});

/** A patient who should be in another tent. */
export interface TransferRequest {
  patient: ChartCard;
  /** The tent where the patient is now. Null if they are in none. */
  facilityName: string | null;
}

/** The patients whom this tent is asked to take over. The server ends a request once the patient has moved. */
export const transferRequests = (
  eventId: string,
  facilityId: string,
  userId: LegacyUserId,
): Read<TransferRequest[]> => ({
  name: ['charts', eventId, 'transfers', facilityId],
  async load() {
    const { data } = await getDataClient()
      .from('chart_cards')
      .select('*')
      .eq('event_id', eventId)
      .eq('transfer_requested', true)
      .eq('chart_status', 'in_progress')
      .throwOnError();
    if (data.length === 0) return [];
    const tents = await fetchFacilities(eventId);
    return data
      .filter(({ treatment_facility: from }) => askedTents(tents, from).some(({ id }) => id === facilityId))
      .map((row) => ({
        patient: mapRowToCard(row, userId),
        facilityName: tents.find(({ id }) => id === row.treatment_facility)?.facilityName || null,
      }));
  },
  follows: [{ table: 'chart_cards', filter: `event_id=eq.${eventId}` }],
  take: (change) =>
    !change.row?.transfer_requested &&
    !mayList<TransferRequest>(
      transferRequests(eventId, facilityId, userId).name,
      change,
      ({ patient }) => patient.id,
    ),
});

/** The tents that are asked to take over a patient: the others with more than basic care, or else all others. */
function askedTents(tents: MedicalFacility[], from: string | null): MedicalFacility[] {
  const others = tents.filter(({ id }) => id !== from);
  const withMore = others.filter(({ level }) => level !== 'BLS');
  return withMore.length > 0 ? withMore : others;
}

export interface DeletionRequest {
  chartId: string;
  patientName: string | null;
  requestedAt: string | null;
}

/** The charts of an event that somebody wants deleted. */
export const pendingDeletions = (eventId: string): Read<DeletionRequest[]> => ({
  name: ['charts', eventId, 'deletions'],
  async load() {
    const { data } = await getDataClient()
      .from('charts')
      .select('id, patient_first_name, patient_last_name, patient_record, deletion_requested_at')
      .eq('reference_event', eventId)
      .eq('deletion_status', 'pending')
      .not('is_deleted', 'is', true)
      .order('deletion_requested_at', { ascending: false })
      .limit(50)
      .throwOnError();
    return data.map((row) => ({
      chartId: row.id,
      patientName:
        [row.patient_first_name?.trim(), row.patient_last_name?.trim()].filter(Boolean).join(' ') ||
        row.patient_record?.trim() ||
        null,
      requestedAt: row.deletion_requested_at,
    }));
  },
  // The patients' cards also carry the deletion status. There are only a few requests a day, so each may load the list
  // again.
  follows: [{ table: 'chart_cards', filter: `event_id=eq.${eventId}` }],
  take: (change) =>
    change.row?.deletion_status == null &&
    !mayList<DeletionRequest>(pendingDeletions(eventId).name, change, ({ chartId }) => chartId),
});
