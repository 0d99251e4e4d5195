import AsyncStorage from '@react-native-async-storage/async-storage';

import type { LegacyUserId } from '@/lib/ids';

import { readStoredJson, storeJson } from '../storedJson';

import type { CrewUnit } from './crewUnit';

const STORAGE_KEY = '@sentrova/bg_tracking_context';

/**
 * Who is tracked, on which shift and unit. It is stored, since the system may wake the app only to report a position. The
 * unit is missing while the shift has none.
 */
export type TrackingContext = { userId: LegacyUserId; shiftId: string } & Partial<CrewUnit>;

export function saveTrackingContext(context: TrackingContext): Promise<void> {
  return storeJson(STORAGE_KEY, context);
}

export function readTrackingContext(): Promise<TrackingContext | null> {
  return readStoredJson(STORAGE_KEY);
}

export async function forgetTrackingContext(): Promise<void> {
  await AsyncStorage.removeItem(STORAGE_KEY);
}
