import type { PostgrestError } from '@supabase/supabase-js';

import type { LegacyUserId } from '../lib/ids';
import { removeAgainIfLost, sendAgainIfLost } from '../services/unsent/lostAnswer';
import { changed, type Read } from '../services/data/reads';
import { getDataClient } from '../services/supabaseData';

/** A treatment tent of an event. */
export interface MedicalFacility {
  /** The legacy id. */
  id: string;
  facilityName: string;
  level: string | null;
  /** Always empty: only records of the legacy service have a type. */
  type: string;
}

/** A tent that later events at the venue begin with. */
export interface VenueFacilityTemplate {
  id: string;
  /** The venue's legacy id. */
  venue: string;
  facilityName: string;
  level: string | null;
}

/** A tent can't be deleted while shifts are assigned to it. */
export class FacilityInUseError extends Error {
  override name = 'FacilityInUseError';

  constructor(readonly shiftCount: number) {
    const [are, them] = shiftCount === 1 ? [' is', 'it'] : ['s are', 'them'];
    super(`${shiftCount} shift${are} assigned to this facility — reassign ${them} first.`);
  }
}

const MAX_FACILITIES = 200;
const COLUMNS = 'bubble_id, facility_name, event, status, level';
const TEMPLATE_COLUMNS = 'id, venue, facility_name, level';

const ALREADY_THERE = '23505';
const STILL_REFERRED_TO = '23503';
const REFUSED = 'P0001';

export const eventFacilities = (eventId: string): Read<MedicalFacility[]> => ({
  name: ['facilities', eventId],
  load: () => fetchFacilities(eventId, MAX_FACILITIES),
  isKept: true,
});

export const venueFacilityTemplates = (venueId: string): Read<VenueFacilityTemplate[]> => ({
  name: ['facilityTemplates', venueId],
  load: () => fetchVenueFacilityTemplates(venueId),
});

const facilities = () => getDataClient().from('medical_facilities');
const templates = () => getDataClient().from('venue_facility_templates');

/** Those changed last come first. */
export async function fetchFacilities(eventId: string, limit = 50): Promise<MedicalFacility[]> {
  const { data, error } = await facilities()
    .select(COLUMNS)
    .eq('event', eventId)
    .order('modified_date', { ascending: false })
    .limit(limit);
  if (error) throw failure('Supabase facilities query failed', error);
  return data.map(parseFacilityRow);
}

/** Null also if the tent can't be read. */
export async function fetchFacilityById(id: string): Promise<MedicalFacility | null> {
  const { data } = await facilities().select(COLUMNS).eq('bubble_id', id).maybeSingle();
  return data && parseFacilityRow(data);
}

interface NewFacility {
  /** Made by `newLocalId('facility')`. If there is a tent with this id already, it stays as it is. */
  id: string;
  level?: string | null;
  createdBy?: LegacyUserId | null;
}

export async function createFacility(
  eventId: string,
  facilityName: string,
  { id, level = null, createdBy = null }: NewFacility,
): Promise<MedicalFacility> {
  const now = new Date().toISOString();
  const row = {
    bubble_id: id,
    facility_name: facilityName,
    event: eventId,
    level,
    status: 'active',
    created_date: now,
    modified_date: now,
    created_by: createdBy,
  };
  const stored = await sendAgainIfLost(async () => {
    const { error } = await facilities().upsert(row, { onConflict: 'bubble_id', ignoreDuplicates: true });
    const { data, error: unread } = await facilities().select(COLUMNS).eq('bubble_id', id).single();
    if (error ?? unread) throw failure('Supabase create facility failed', (error ?? unread)!);
    return data!;
  });
  changed('facilities');
  return parseFacilityRow(stored);
}

/** A field that isn't given stays as it is. A level of null removes the level. */
export async function updateFacility(
  id: string,
  { facilityName, level }: { facilityName?: string; level?: string | null },
): Promise<MedicalFacility> {
  const { data, error } = await facilities()
    .update({ facility_name: facilityName, level, modified_date: new Date().toISOString() })
    .eq('bubble_id', id)
    .select(COLUMNS)
    .single();
  if (error) throw failure('Supabase update facility failed', error);
  changed('facilities');
  return parseFacilityRow(data);
}

/** Also removes the tent's marker from the event's map. */
export async function deleteFacility(id: string): Promise<void> {
  await removeAgainIfLost(
    () => remove(id),
    async () => (await facilities().select('bubble_id').eq('bubble_id', id).throwOnError()).data.length > 0,
  );
  changed('facilities');
}

async function remove(id: string): Promise<void> {
  const { data, error } = await facilities().delete().eq('bubble_id', id).select('bubble_id');
  if (error?.code === STILL_REFERRED_TO && Number(error.details) > 0) {
    throw new FacilityInUseError(Number(error.details));
  }
  // The database says in words for people why the tent has to stay.
  if (error?.code === REFUSED) throw new Error(error.message);
  if (error) throw failure('Supabase delete facility failed', error);
  if (data.length === 0) {
    throw new Error('Facility was not deleted — you may not have permission, or it was already removed.');
  }
}

export async function fetchVenueFacilityTemplates(venueId: string): Promise<VenueFacilityTemplate[]> {
  const { data, error } = await templates()
    .select(TEMPLATE_COLUMNS)
    .eq('venue', venueId)
    .order('facility_name');
  if (error) throw failure('Supabase venue templates query failed', error);
  return data.map(parseTemplateRow);
}

/** A venue can't have two templates with the same name, whatever the capitals. An existing one is returned as it is. */
export async function saveVenueFacilityTemplate(
  venueId: string,
  facilityName: string,
  level: string | null,
): Promise<VenueFacilityTemplate> {
  const { data, error } = await templates()
    .insert({ venue: venueId, facility_name: facilityName, level })
    .select(TEMPLATE_COLUMNS)
    .single();
  if (error?.code === ALREADY_THERE) {
    const { data: all, error: unread } = await templates().select(TEMPLATE_COLUMNS).eq('venue', venueId);
    if (unread) throw failure('Save venue template failed', unread);
    const name = facilityName.toLowerCase();
    const existing = all.map(parseTemplateRow).find((other) => other.facilityName.toLowerCase() === name);
    if (existing) return existing;
  }
  if (error) throw failure('Save venue template failed', error);
  changed('facilityTemplates', venueId);
  return parseTemplateRow(data);
}

interface FacilityRow {
  bubble_id: string | null;
  facility_name: string | null;
  level: string | null;
}

const parseFacilityRow = (row: FacilityRow): MedicalFacility => ({
  id: row.bubble_id ?? '',
  facilityName: row.facility_name ?? '',
  level: row.level,
  type: '',
});

interface TemplateRow {
  id: string;
  venue: string;
  facility_name: string;
  level: string | null;
}

const parseTemplateRow = ({ facility_name, ...row }: TemplateRow): VenueFacilityTemplate => ({
  ...row,
  facilityName: facility_name,
});

/** Keeps the error's code, by which screens choose their words. */
function failure(what: string, cause: Pick<PostgrestError, 'message' | 'code'>): Error {
  return Object.assign(new Error(`${what}: ${cause.message}`, { cause }), { code: cause.code });
}
