import type { LegacyUserId } from '@/lib/ids';

import { getOwnClient } from '../supabaseData';

import type { CrewUnit } from './crewUnit';
import type { PositionFix } from './fixHandler';

interface Reporter {
  userId: LegacyUserId;
  shiftId: string;
}

/**
 * Moves the unit to its crew member's position, or fails. If only the crew's or the history's record can't be written, the
 * reason is returned: the next position makes up for it.
 */
export async function reportPosition(
  { userId, shiftId }: Reporter,
  { cadUnitId, crewSlot, displayName }: CrewUnit,
  { coords, timestamp }: PositionFix,
): Promise<string | null> {
  const client = getOwnClient();
  const takenAt = new Date(timestamp).toISOString();
  const { latitude, longitude } = coords;

  const position = {
    unit_id: cadUnitId,
    bubble_user_id: userId,
    display_name: displayName,
    latitude,
    longitude,
    ...(crewSlot && { crew_slot: crewSlot }),
  };
  // All at once, because Android limits how long the app may work in the background.
  const [unit, crew, history] = await Promise.all([
    client
      .from('cad_units')
      .update({ current_latitude: latitude, current_longitude: longitude, last_gps_update: takenAt })
      .eq('id', cadUnitId)
      .select('id'),
    client
      .from('cad_unit_crew_locations')
      .upsert(
        { ...position, last_gps_update: takenAt, updated_at: new Date().toISOString() },
        { onConflict: 'unit_id,bubble_user_id' },
      ),
    client
      .from('cad_location_history')
      .insert({ ...position, shift_id: shiftId, accuracy_meters: coords.accuracy, recorded_at: takenAt }),
  ]);
  if (unit.error) throw new Error(`cad_units update failed: ${unit.error.message}`);
  // Row level security refuses without an error.
  if (unit.data.length === 0) throw new NotOurUnitError();
  if (crew.error) return `cad_unit_crew_locations upsert failed: ${crew.error.message}`;
  if (history.error) return `cad_location_history insert failed: ${history.error.message}`;
  return null;
}

export class NotOurUnitError extends Error {
  constructor() {
    super("cad_units update failed: the position isn't for this unit");
  }
}
