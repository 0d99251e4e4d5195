import AsyncStorage from '@react-native-async-storage/async-storage';

import type { CrewUnit } from './crewUnit';

const STORAGE_KEY = '@sentrova/bg_tracking_context';

/** Whose positions go where, for when the system wakes the app for them alone. Without a unit while there is none. */
export type TrackingContext = { userId: string; shiftId: string } & Partial<CrewUnit>;

export async function saveTrackingContext(context: TrackingContext): Promise<void> {
  await AsyncStorage.setItem(STORAGE_KEY, JSON.stringify(context)).catch(() => {});
}

export async function readTrackingContext(): Promise<TrackingContext | null> {
  try {
    return JSON.parse((await AsyncStorage.getItem(STORAGE_KEY)) ?? 'null') as TrackingContext | null;
  } catch {
    return null;
  }
}

export async function forgetTrackingContext(): Promise<void> {
  await AsyncStorage.removeItem(STORAGE_KEY);
}
