import { NOT_ON } from '@sentrova/api';

import type { LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { serverNow, serverTime } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

import { isPastGrace } from '../shifts/phase';
import { toIso } from '../shifts/shift';

export interface FacilityLocation {
  facilityName: string;
  latitude: number | null;
  longitude: number | null;
  /** The legacy id of the tent's place on the event's map. */
  incidentLocationBubbleId: string | null;
}

/** A treatment tent. */
export interface TentInfo extends FacilityLocation {
  facilityBubbleId: string;
}

/** The tent in which somebody works during a shift. */
export interface FacilityAssignment extends TentInfo {
  shiftId: string;
  eventId: string;
  role: string | null;
}

export interface TentCrewMember {
  bubbleUserId: LegacyUserId;
  fullName: string;
  role: string | null;
  /** Checked in and not yet out. */
  clockedIn: boolean;
  shiftStart: string | null;
  shiftEnd: string | null;
  photoUrl: string | null;
}

/** Somebody from the tent who could come along to a patient. */
export interface TentCrewCandidate {
  bubbleUserId: LegacyUserId;
  fullName: string;
  clockedIn: boolean;
}

const HOUR_MS = 3_600_000;

const fromNow = (hours: number) => new Date(serverTime() + hours * HOUR_MS).toISOString();

export async function fetchFacilityLocation(facilityBubbleId: string): Promise<FacilityLocation | null> {
  const client = getDataClient();
  const { data: facility } = await client
    .from('medical_facilities')
    .select('facility_name, incident_location')
    .eq('bubble_id', facilityBubbleId)
    .maybeSingle()
    .throwOnError();
  if (!facility) return null;
  const placeId = facility.incident_location;
  // The tent is of use even if its place can't be read.
  const place =
    placeId &&
    (await client.from('incident_locations').select('lat, lng').eq('bubble_id', placeId).maybeSingle()).data;
  return {
    facilityName: facility.facility_name ?? '',
    latitude: place ? place.lat : null,
    longitude: place ? place.lng : null,
    incidentLocationBubbleId: placeId || null,
  };
}

export async function fetchTentInfo(facilityBubbleId: string): Promise<TentInfo | null> {
  const location = await fetchFacilityLocation(facilityBubbleId);
  return location && { facilityBubbleId, ...location };
}

/** The tent where somebody works now. If they have several shifts, one without a unit counts first. */
export async function fetchFacilityAssignment(userId: LegacyUserId): Promise<FacilityAssignment | null> {
  const now = serverNow();
  const { data: shifts } = await getDataClient()
    .from('shifts')
    .select('bubble_id, event, assigned_facility, assigned_unit, type')
    .eq('provider', userId)
    .not('assigned_facility', 'is', null)
    .lte('shift_start_date', now)
    .gte('shift_end_date', now)
    .order('clock_in', { ascending: false, nullsFirst: false })
    .order('shift_start_date', { ascending: false })
    .limit(5)
    .throwOnError();
  const atTents = shifts.filter((shift) => shift.assigned_facility?.trim());
  const shift = atTents.find((one) => !one.assigned_unit?.trim()) ?? atTents[0];
  const tent = shift && (await fetchTentInfo(shift.assigned_facility!.trim()));
  return tent
    ? { shiftId: shift.bubble_id ?? '', eventId: shift.event ?? '', role: shift.type, ...tent }
    : null;
}

/** Everybody who works in a tent about now and hasn't gone home, each person once. */
export async function fetchTentCrew(facilityBubbleId: string): Promise<TentCrewMember[]> {
  const { data: shifts } = await getDataClient()
    .from('shifts')
    .select('provider, type, clock_in, shift_start_date, shift_end_date')
    .eq('assigned_facility', facilityBubbleId)
    .is('clock_out', null)
    .gte('shift_end_date', fromNow(-36))
    .lte('shift_start_date', fromNow(24))
    .order('shift_start_date')
    .throwOnError();
  const byProvider = new Map<string, (typeof shifts)[number]>();
  for (const shift of shifts) {
    const kept = shift.provider && byProvider.get(shift.provider);
    if (shift.provider && (!kept || (shift.clock_in && !kept.clock_in)))
      byProvider.set(shift.provider, shift);
  }
  const people = await findActivePeople([...byProvider.keys()]);
  return [...byProvider].flatMap(([bubbleUserId, shift]) => {
    const person = people.get(bubbleUserId);
    if (!person) return [];
    return {
      bubbleUserId,
      fullName: person.full_name || 'Unknown',
      role: shift.type,
      clockedIn: shift.clock_in !== null,
      shiftStart: shift.shift_start_date,
      shiftEnd: shift.shift_end_date,
      photoUrl: person.photo?.replace(/^\/\//, 'https://') || null,
    };
  });
}

/**
 * Everybody who is in a tent now or should be, except for the one who asks. Some come early, work on, or forget to check
 * out.
 */
export async function fetchTentCrewCandidates(
  facilityBubbleId: string,
  excludeUserId: LegacyUserId,
): Promise<TentCrewCandidate[]> {
  const now = serverNow();
  const { data } = await getDataClient()
    .from('shifts')
    .select('provider, clock_in, shift_end_date, last_extended_at')
    .eq('assigned_facility', facilityBubbleId)
    .is('clock_out', null)
    .not('status', 'in', `(${NOT_ON.join()})`)
    .or(`clock_in.not.is.null,and(shift_start_date.lte.${now},shift_end_date.gte.${now})`)
    .order('shift_start_date')
    .throwOnError();
  const shifts = data.filter(
    ({ shift_end_date, last_extended_at }) =>
      !isPastGrace({ endDate: toIso(shift_end_date), lastExtendedAt: toIso(last_extended_at) }),
  );
  const providers = new Set(shifts.flatMap(({ provider }) => provider || []));
  providers.delete(excludeUserId);
  const people = await findActivePeople([...providers]);
  return [...providers].map((bubbleUserId) => ({
    bubbleUserId,
    fullName: people.get(bubbleUserId)?.full_name || 'Unknown',
    clockedIn: shifts.some((shift) => shift.provider === bubbleUserId && shift.clock_in !== null),
  }));
}

async function findActivePeople(ids: LegacyUserId[]) {
  if (ids.length === 0) return new Map<string | null, never>();
  const { data } = await getDataClient()
    .from('users')
    .select('bubble_user_id, full_name, photo, disabled')
    .in('bubble_user_id', ids)
    .throwOnError();
  return new Map(data.filter(({ disabled }) => !disabled).map((person) => [person.bubble_user_id, person]));
}

/** Creates the units that an event's tents still lack, and returns how many. */
export async function seedTentGhostUnits(eventBubbleId: string): Promise<number> {
  if (!eventBubbleId) return 0;
  const { data, error } = await getDataClient().rpc('seed_tent_ghost_units', {
    p_event_bubble_id: eventBubbleId,
  });
  if (error) console.warn('[facility] seed_tent_ghost_units failed:', messageOf(error));
  return data ?? 0;
}
