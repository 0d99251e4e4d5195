import AsyncStorage from '@react-native-async-storage/async-storage';

import type { LegacyUserId } from '@/lib/ids';

import { readStoredJson, storeJson } from '../storedJson';

import type { CrewUnit } from './crewUnit';

const STORAGE_KEY = '@sentrova/bg_tracking_context';

/** Whose positions go where, for when the system wakes the app for them alone. Without a unit while there is none. */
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
