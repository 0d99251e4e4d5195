import AsyncStorage from '@react-native-async-storage/async-storage';

import { withTimeLimit } from '@/lib/time/timeLimit';

import { showNotice } from '../push/devicePush';
import { readStoredJson, storeJson } from '../storedJson';
import { getOwnClient } from '../supabaseData';

import { leaveRegion, watchRegion } from './arrivalRegion';
import { askToTrack } from './positionUpdates';

const STORAGE_KEY = '@sentrova/checkin_geofence_active';
/** Whoever is this close to the venue has arrived. */
export const ARRIVAL_METRES = 120;
/** Android ends the task that reminds the user after 15 seconds. */
const ANSWER_WITHIN_MS = 5_000;

/** The venue where the user wants to be reminded of the check-in. */
export interface ArrivalFence {
  shiftId: string;
  eventName: string;
  latitude: number;
  longitude: number;
}

/** Watches for the arrival at this venue, in place of an earlier one. False when the phone can't or may not. */
export async function registerArrivalFence(fence: ArrivalFence): Promise<boolean> {
  const { shiftId, latitude, longitude } = fence;
  if (!Number.isFinite(latitude) || !Number.isFinite(longitude)) return false;
  try {
    if (!(await askToTrack())) return false;
    await watchRegion({ identifier: shiftId, latitude, longitude, radius: ARRIVAL_METRES });
  } catch {
    return false;
  }
  await storeJson(STORAGE_KEY, fence);
  return true;
}

/** Never throws. */
export async function clearArrivalFence(): Promise<void> {
  await Promise.allSettled([leaveRegion(), AsyncStorage.removeItem(STORAGE_KEY)]);
}

export function getActiveArrivalFence(): Promise<ArrivalFence | null> {
  return readStoredJson(STORAGE_KEY);
}

/** Runs on each arrival at the venue, on a phone also when the app is closed. */
export async function remindOnArrival(shiftId: string): Promise<void> {
  if (await needsNoCheckIn(shiftId)) return clearArrivalFence();
  const fence = await getActiveArrivalFence();
  await showNotice({
    title: "You're on site",
    body: `Don't forget to check in for ${fence?.eventName || 'your shift'}.`,
    data: { type: 'shift', subtype: 'shift_arrival_reminder', shiftId },
  }).catch(() => {});
}

/** Whether no reminder is needed. If the server doesn't answer, the user is reminded: better in vain than not at all. */
async function needsNoCheckIn(shiftId: string): Promise<boolean> {
  const shift = await withTimeLimit(readShift(shiftId), ANSWER_WITHIN_MS, 'Shift').catch(() => null);
  if (!shift) return false;
  const hasEnded = shift.shift_end_date !== null && Date.parse(shift.shift_end_date) < Date.now();
  return shift.clock_in !== null || shift.clock_out !== null || shift.status === 'Cancelled' || hasEnded;
}

async function readShift(shiftId: string) {
  const { data } = await getOwnClient()
    .from('shifts')
    .select('clock_in, clock_out, status, shift_end_date')
    .eq('bubble_id', shiftId)
    .maybeSingle();
  return data;
}
