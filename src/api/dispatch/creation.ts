import { messageOf } from '@/lib/text/errorText';
import { lookBeforeTelling, sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { getCurrentAuthUserId, getDataClient } from '@/services/supabaseData';

import { newLocalId } from '../scheduling/newId';

import type { CadIncidentRow, IncidentLocationRow } from './board';
import { callSignTaken, orTell } from './boardFailure';
import { logByDispatch } from './boardWrites';

/** What every form of the board sends. */
interface NewRecord {
  /** Made once for the form: sent again after a lost answer, it gives the same record and no second one. */
  id: string;
  /** The event's legacy id. */
  eventKey: string;
}

/** After a lost answer the record is there already, and stays as it is by now. */
const ONCE = { onConflict: 'id', ignoreDuplicates: true };

export interface NewIncident extends NewRecord {
  callType: string;
  location: string;
  source: string;
  details: string;
  /** The dispatcher's initials and name. */
  initials: string;
  name: string;
}

/** Creates a call. `isLogged` is false if its history lacks the first line. The call stands all the same. */
export function createIncident(
  form: NewIncident,
  locations: IncidentLocationRow[],
): Promise<{ incident: CadIncidentRow; isLogged: boolean }> {
  const { id, initials } = form;
  return orTell({ title: 'Unable to create incident', isExplained: true }, async () => {
    const incident = await insertIncident(form, findLocation(form.location, locations));
    const line = {
      id,
      incidentId: id,
      initials,
      action: 'GENERATED THIS INCIDENT.',
      type: 'generated',
    } as const;
    const isLogged = await sendAgainIfLost(() => logByDispatch(line)).then(
      () => true,
      async (error) => {
        if (await lookBeforeTelling(error, () => findLine(id))) return true;
        console.warn('[Dispatch] Incident without its first log line:', messageOf(error));
        return false;
      },
    );
    changed('incidents', form.eventKey);
    return { incident, isLogged };
  });
}

async function findLine(id: string) {
  const line = getDataClient().from('cad_incident_logs').select('id').eq('id', id);
  return (await line.maybeSingle().throwOnError()).data;
}

async function insertIncident(form: NewIncident, place?: IncidentLocationRow): Promise<CadIncidentRow> {
  const client = getDataClient();
  const userId = await getCurrentAuthUserId();
  const { data: number } = await client
    .rpc('next_incident_num', { p_event_id: form.eventKey })
    .throwOnError();
  const calls = () => client.from('cad_incidents');
  const { data: inserted } = await calls()
    .upsert(
      {
        id: form.id,
        call_type: form.callType.trim().toUpperCase(),
        location: form.location,
        location_id: place?.bubble_id ?? null,
        location_lat: place?.lat ?? null,
        location_lng: place?.lng ?? null,
        source: form.source || null,
        details: form.details || null,
        incident_num: number,
        event_id: form.eventKey,
        status: 'Pending',
        involved_units: [],
        created_by: userId,
        created_by_initials: form.initials,
        created_by_name: form.name,
      },
      ONCE,
    )
    .select()
    .maybeSingle()
    .throwOnError();
  return inserted ?? (await calls().select().eq('id', form.id).single().throwOnError()).data;
}

function findLocation(text: string, locations: IncidentLocationRow[]): IncidentLocationRow | undefined {
  const wanted = text.trim().toLowerCase();
  return locations.find(({ name }) => name.toLowerCase() === wanted);
}

/** The legacy id of a new record, and the id of its hosted row. */
export interface Created {
  bubbleId: string;
  supabaseId: string;
}

export interface NewUnit extends NewRecord {
  /** The call sign. */
  unitId: string;
  unitType: string;
  assetType: string;
}

/** The new unit starts logged off. */
export function createCadUnit(unit: NewUnit): Promise<Created> {
  return orTell({ title: 'Unable to create unit' }, async () => {
    const { id, bubble_id } = await insertUnit(unit, 'OOS - Logged Off');
    return { bubbleId: bubble_id, supabaseId: id };
  });
}

/** Creates a unit to which shifts can be assigned. Returns its legacy id and its call sign. */
export async function createUnitForShifts(
  unit: Omit<NewUnit, 'assetType'>,
): Promise<{ id: string; label: string }> {
  const made = await insertUnit({ ...unit, assetType: 'Unit' }, 'Available');
  return { id: made.bubble_id, label: made.unit_id_searchable ?? unit.unitId.trim() };
}

async function insertUnit({ id, eventKey, unitId, unitType, assetType }: NewUnit, status: string) {
  const row = {
    id,
    unit_id_searchable: unitId.trim(),
    unit_type: unitType,
    asset_type: assetType || null,
    bubble_id: newLocalId('unit'),
    event_id: eventKey,
    status,
    sync_source: 'local',
  };
  const table = () => getDataClient().from('cad_units');
  const columns = 'id, bubble_id, unit_id_searchable';
  const { data: inserted, error } = await table().upsert(row, ONCE).select(columns).maybeSingle();
  if (error) throw error.code === '23505' ? callSignTaken(unitId) : error;
  changed('units', eventKey);
  return inserted ?? (await table().select(columns).eq('id', id).single().throwOnError()).data;
}

export interface NewLocation extends NewRecord {
  name: string;
  lat: number;
  lng: number;
  zoneGrid?: string;
  description?: string;
}

export function createIncidentLocation(form: NewLocation): Promise<Created> {
  return orTell({ title: 'Unable to create location' }, async () => {
    const { id, eventKey: event, lat, lng } = form;
    const row = {
      id,
      name: form.name.trim(),
      lat,
      lng,
      zone_grid: form.zoneGrid?.trim() || null,
      description: form.description?.trim() || null,
      event,
      bubble_id: newLocalId('loc'),
      location_type: null,
      sync_source: 'local',
    };
    const table = () => getDataClient().from('incident_locations');
    const columns = 'id, bubble_id';
    const { data: inserted } = await table().upsert(row, ONCE).select(columns).maybeSingle().throwOnError();
    const place = inserted ?? (await table().select(columns).eq('id', id).single().throwOnError()).data;
    return { bubbleId: place.bubble_id, supabaseId: place.id };
  });
}

export function parseCoordinateInput(text: string): number | null {
  const value = text.trim() === '' ? NaN : Number(text);
  return Number.isFinite(value) ? value : null;
}

export const isLatitude = (value: number | null): value is number => value !== null && Math.abs(value) <= 90;
export const isLongitude = (value: number | null): value is number =>
  value !== null && Math.abs(value) <= 180;

/** Two letters for a log: of a full name, or of an e-mail address such as jo.lee@… */
export function deriveInitials(text: string): string {
  const words = text.trim().split(/\s+/);
  if (words.length > 1) return (words[0]![0]! + words.at(-1)![0]!).toUpperCase();
  const parts = text
    .split('@')[0]!
    .split(/[._-]+/)
    .filter(Boolean);
  return (parts.length > 1 ? parts[0]![0]! + parts[1]![0]! : text.slice(0, 2)).toUpperCase();
}
