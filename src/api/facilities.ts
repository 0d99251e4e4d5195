import { getDataClient } from '../services/supabaseData';
import type { Read } from '../services/data/reads';

/** A treatment tent of an event. */
export interface MedicalFacility {
  /** The legacy id. */
  id: string;
  facilityName: string;
  level: string | null;
  /** Only records of the legacy service have one. */
  type: string;
}

export const eventFacilities = (eventId: string): Read<MedicalFacility[]> => ({
  name: ['facilities', eventId],
  load: () => fetchFacilities(eventId),
  isKept: true,
});

/** Those changed last come first. */
export async function fetchFacilities(eventId: string, limit = 50): Promise<MedicalFacility[]> {
  const { data, error } = await getDataClient()
    .from('medical_facilities')
    .select('bubble_id, facility_name, event, status, level')
    .eq('event', eventId)
    .order('modified_date', { ascending: false })
    .limit(limit);
  if (error) throw new Error(`Supabase facilities query failed: ${error.message}`, { cause: error });
  return data.map((row) => ({
    id: row.bubble_id ?? '',
    facilityName: row.facility_name ?? '',
    level: row.level,
    type: '',
  }));
}
