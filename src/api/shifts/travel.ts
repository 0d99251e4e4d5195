import { metresBetween } from '@/lib/places/metresBetween';
import { formatTime24 } from '@/lib/time/time24';
import { serverTime } from '@/services/serverClock';

export type TravelMode = 'walking' | 'public_transit' | 'driving';

/** What a provider tells when they set out. */
export interface OnMyWayChoice {
  etaMinutes: number;
  /** The office and dispatch see when to expect them. */
  shareEta: boolean;
  /** The phone reminds them to check in as soon as they are there. */
  arrivalReminder: boolean;
}

export const ETA_CHOICES: readonly number[] = [5, 10, 15, 20, 30, 45, 60, 90];
export const DEFAULT_ON_MY_WAY: OnMyWayChoice = { etaMinutes: 15, shareEta: true, arrivalReminder: false };

const MINUTE_MS = 60_000;

const MODES: Record<TravelMode, { label: string; kmPerHour: number }> = {
  walking: { label: 'Walking', kmPerHour: 5 },
  public_transit: { label: 'Public Transit', kmPerHour: 25 },
  driving: { label: 'Driving', kmPerHour: 40 },
};

/** People without a known mode are taken to drive. */
function modeOf(mode: string) {
  return Object.hasOwn(MODES, mode) ? MODES[mode as TravelMode] : MODES.driving;
}

export function getTravelModeLabel(mode: string): string {
  return modeOf(mode).label;
}

/** In kilometers, as the crow flies. */
export function calculateDistance(
  fromLatitude: number,
  fromLongitude: number,
  toLatitude: number,
  toLongitude: number,
): number {
  const from = { latitude: fromLatitude, longitude: fromLongitude };
  return metresBetween(from, { latitude: toLatitude, longitude: toLongitude }) / 1000;
}

/** In whole minutes. */
export function calculateTravelTime(distanceKm: number, mode: string): number {
  return Math.ceil((distanceKm / modeOf(mode).kmPerHour) * 60);
}

export function calculateETA(
  fromLatitude: number,
  fromLongitude: number,
  toLatitude: number,
  toLongitude: number,
  mode: string,
): { eta: string; etaMinutes: number; distanceKm: number } {
  const distance = calculateDistance(fromLatitude, fromLongitude, toLatitude, toLongitude);
  const etaMinutes = calculateTravelTime(distance, mode);
  return { eta: arrivalIn(etaMinutes), etaMinutes, distanceKm: Math.round(distance * 10) / 10 };
}

export function arrivalIn(minutes: number): string {
  return new Date(serverTime() + minutes * MINUTE_MS).toISOString();
}

/** 14:05 by the clocks of the event, or nothing for what is no time. */
export function formatETA(eta: string, zone?: string | null): string {
  return Number.isNaN(Date.parse(eta)) ? '' : formatTime24(eta, zone);
}
