/*
 * Reads the trips of a user for display and sends back what they wish for their flights. One query
 * fetches each trip with all that hangs on it, and its type also yields the row type, so query and
 * types change together. Rows pass through a mapper that flattens the embedded tables, and then
 * through a filter that drops trips that ended a while ago. That filter works out a trip's end
 * from its flights and planned days. Sending wishes marks the topic as changed, the same topic
 * under which the trips are read.
 */
import type { QueryData } from '@supabase/supabase-js';

import type { AccountId } from '@/lib/ids';
import { zonedWallTimeToUtc } from '@/lib/time/zoneTime';
import { changed, type Read } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

import { zoneOfEvent } from '../events/facts';

import { travelFeeds } from './feeds';

/**
 * `as const` keeps the literal type of the text. The client library derives the columns of a row
 * from it; as a plain string, they would be lost to `Row`.
 */
const SEGMENT =
  `direction, leg_order, airline, flight_number, from_airport_code, from_airport_tz, to_airport_code,
  to_airport_tz, depart_at, arrive_at` as const;

/**
 * Builds a new query for each call, to which the caller adds its filters. A column added at the
 * top level also appears in `TravelRequest`, while one added to a remapped table such as
 * `lodgings` must be copied in `toRequest`.
 */
const selectTravel = () =>
  getDataClient()
    .from('travel_requests')
    .select(
      `id, mode, status, departure_airport_code, departure_airport_name, departure_airport_tz,
      traveler_outbound_earliest_at, traveler_return_earliest_at, traveler_notes, needs_departure_confirmation,
      window_start, window_end, confirmation_code, project_id,
      project:projects!project_id(project_name, events(time_zone, venues!events_venue_fkey(time_zone))),
      segments:travel_flight_segments(${SEGMENT}),
      lodgings:travel_lodging_assignments(
        lodging:travel_lodgings!lodging_id(type, label, location, access_code, wifi_ssid, wifi_password, notes),
        spot:travel_lodging_spots(label)
      ),
      pickups:travel_pickups(
        id, direction, driver_name, driver_phone, pickup_time, pickup_tz, location,
        driver:users!driver_user_id(full_name, first_name, last_name, phone_e164)
      ),
      rentals:travel_rentals(rental_company, vehicle, confirmation_code, pickup_location, pickup_at),
      rideshares:travel_rideshares(service, pickup_location, pickup_at)`,
    );

type Row = QueryData<ReturnType<typeof selectTravel>>[number];

export type FlightSegment = Row['segments'][number];

/** Somebody's trip to an event and back. Fields from the trip's row keep their names. */
export interface TravelRequest extends Omit<
  Row,
  'project' | 'lodgings' | 'pickups' | 'rentals' | 'rideshares'
> {
  /**
   * Null if the trip has no project.
   */
  projectName: string | null;
  /**
   * The zone in which the planned days end. It comes from the first event of the project.
   */
  eventTz: string | null;
  lodging: TravelLodging | null;
  pickups: TravelPickup[];
  rental: TravelRental | null;
  rideshare: TravelRideshare | null;
}

export interface TravelLodging {
  type: string | null;
  label: string | null;
  location: string | null;
  /** The code of the door. */
  accessCode: string | null;
  wifiSsid: string | null;
  wifiPassword: string | null;
  notes: string | null;
  spotLabel: string | null;
}

export interface TravelPickup {
  id: string;
  /** "arrival", or else a ride to the airport. */
  direction: string;
  driverName: string | null;
  driverPhone: string | null;
  pickupTime: string | null;
  pickupTz: string | null;
  location: string | null;
}

export interface TravelRental {
  company: string | null;
  vehicle: string | null;
  confirmation: string | null;
  pickupLocation: string | null;
  pickupAt: string | null;
}

export interface TravelRideshare {
  service: string | null;
  pickupLocation: string | null;
  pickupAt: string | null;
}

const TOPIC = 'travel';

/** The trips that are ahead or under way, the newest first. They hold door codes, so the phone doesn't keep them. */
export const myTravel = (userId: AccountId): Read<TravelRequest[]> => ({
  name: [TOPIC, userId],
  load: () => fetchMyTravel(userId),
  follows: travelFeeds(userId),
});

const DAY_MS = 24 * 60 * 60 * 1000;
/** Nobody travels home later than this after the days that their trip is planned for. */
const LOOKED_BACK_DAYS = 60;

export async function fetchMyTravel(userId: AccountId): Promise<TravelRequest[]> {
  // Only the day is kept, to compare with `window_end`: on June 5, 2026 this is "2026-04-06". It
  // is a rough cut that spares loading old trips; `isUpcomingTravel` decides exactly. The margin
  // is there because a flight home may be later than the planned days. Trips without a planned end
  // pass as well.
  const since = new Date(Date.parse(serverNow()) - LOOKED_BACK_DAYS * DAY_MS).toISOString().slice(0, 10);
  const { data } = await selectTravel()
    .eq('user_id', userId)
    .neq('status', 'cancelled')
    .or(`window_end.is.null,window_end.gte.${since}`)
    .order('created_at', { ascending: false })
    .throwOnError();
  // The answer has told how wrong the phone's clock is.
  const now = Date.parse(serverNow());
  // The mapping must come first, because the filter needs `eventTz`, which isn't a column.
  // Filtering keeps the order of the query.
  return data.map(toRequest).filter((request) => isUpcomingTravel(request, now));
}

/**
 * The embedded tables are taken out by name so that `...row` carries only the trip's own columns
 * and its segments.
 */
function toRequest({ project, lodgings, pickups, rentals, rideshares, ...row }: Row): TravelRequest {
  const event = project?.events[0];
  // Of several lodgings, rentals or rideshares, the last one in the answer is used. An empty list
  // gives undefined, which becomes null below.
  const home = lodgings.at(-1);
  const rental = rentals.at(-1);
  const rideshare = rideshares.at(-1);
  return {
    ...row,
    projectName: project?.project_name ?? null,
    eventTz: zoneOfEvent(event, event?.venues),
    lodging: home?.lodging
      ? {
          type: home.lodging.type,
          label: home.lodging.label,
          location: home.lodging.location,
          accessCode: home.lodging.access_code,
          wifiSsid: home.lodging.wifi_ssid,
          wifiPassword: home.lodging.wifi_password,
          notes: home.lodging.notes,
          spotLabel: home.spot?.label ?? null,
        }
      : null,
    pickups: pickups.map(toPickup),
    rental: rental
      ? {
          company: rental.rental_company,
          vehicle: rental.vehicle,
          confirmation: rental.confirmation_code,
          pickupLocation: rental.pickup_location,
          pickupAt: rental.pickup_at,
        }
      : null,
    rideshare: rideshare
      ? {
          service: rideshare.service,
          pickupLocation: rideshare.pickup_location,
          pickupAt: rideshare.pickup_at,
        }
      : null,
  };
}

function toPickup({ driver, ...row }: Row['pickups'][number]): TravelPickup {
  // A name or phone number written on the pickup itself wins over that of the linked user. With
  // only a first name the result is just that name, and without a linked user it is an empty text,
  // which `|| null` turns into null.
  const ownName = driver?.full_name ?? [driver?.first_name, driver?.last_name].filter(Boolean).join(' ');
  return {
    id: row.id,
    direction: row.direction,
    driverName: row.driver_name ?? (ownName || null),
    driverPhone: row.driver_phone ?? driver?.phone_e164 ?? null,
    pickupTime: row.pickup_time,
    pickupTz: row.pickup_tz,
    location: row.location,
  };
}

/**
 * Just the fields that decide when a trip ends, so that the rule can be applied without a whole
 * request.
 */
type Timed = Pick<TravelRequest, 'segments' | 'window_end' | 'eventTz'>;

/**
 * When the traveler is home again: after the last flight, once the way back is booked. Until then the planned days count
 * too. Null if nothing tells.
 */
export function travelEndMs({ segments, window_end, eventTz }: Timed): number | null {
  // A missing or unreadable time parses to NaN and is dropped here, since a single NaN would make
  // the result of `Math.max` NaN. A leg therefore gives none, one or two times.
  const timesOf = ({ arrive_at, depart_at }: Timed['segments'][number]) =>
    [arrive_at, depart_at].map((time) => Date.parse(time ?? '')).filter((time) => !Number.isNaN(time));
  const times = segments.flatMap(timesOf);
  // A return leg without a readable time doesn't count as booked, so the planned days still hold
  // the trip open.
  const isWayBackBooked = segments.some((leg) => leg.direction === 'return' && timesOf(leg).length > 0);
  // NaN stands for "no planned end". Say the days end on June 9: with a return flight landing on
  // June 8 at 20:00, the trip ends at that landing. With only the outbound flight of June 5, it
  // ends at the midnight after June 9.
  const windowEnd = isWayBackBooked ? NaN : endOf(window_end, eventTz);
  if (!Number.isNaN(windowEnd)) times.push(windowEnd);
  // `Math.max` of nothing is -Infinity, which would make a trip without times look long past.
  return times.length > 0 ? Math.max(...times) : null;
}

/** A day ends at midnight where the event is. */
function endOf(time: string | null, zone: string | null): number {
  // The leading comma skips the whole match. A text that isn't a plain day gives no match, and so
  // no `year`.
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(time ?? '')?.map(Number) ?? [];
  // Anything but a plain day is read as a moment of its own; null gives NaN.
  if (!year) return Date.parse(time ?? '');
  // Months count from 0, and `Date` carries a day that is too high into the next month:
  // "2026-06-30" becomes July 1, 00:00.
  return zonedWallTimeToUtc(new Date(year, month! - 1, day! + 1), zone).getTime();
}

/** A plane may be late, and the ride home is still ahead. */
const KEPT_AFTER_END_MS = 6 * 60 * 60 * 1000;

/**
 * A trip whose end is unknown stays in the list. One that ended at 14:00 stays until 20:00, that
 * moment included.
 */
export function isUpcomingTravel(request: Timed, now: number): boolean {
  const end = travelEndMs(request);
  return end === null || end + KEPT_AFTER_END_MS >= now;
}

/** What a traveler says about a trip. Whatever is null is cleared. */
export interface FlightPreferences {
  airportCode: string | null;
  airportName: string | null;
  airportTz: string | null;
  outboundEarliestAt: string | null;
  returnEarliestAt: string | null;
  notes: string | null;
}

/**
 * Every field goes out each time, so a caller who wants to keep a value must pass it again. A
 * failure reaches the caller, after the trips were marked as changed.
 */
export async function submitTravelPreferences(
  requestId: string,
  preferences: FlightPreferences,
): Promise<void> {
  const { airportCode, airportName, airportTz, outboundEarliestAt, returnEarliestAt, notes } = preferences;
  try {
    // The `!` marks only satisfy the types of the call. A null is still passed on as null.
    await getDataClient()
      .rpc('submit_travel_preferences', {
        p_request_id: requestId,
        p_departure_airport_code: airportCode!,
        p_departure_airport_name: airportName!,
        p_departure_airport_tz: airportTz!,
        p_outbound_earliest_at: outboundEarliestAt!,
        p_return_earliest_at: returnEarliestAt!,
        p_notes: notes!,
      })
      .throwOnError();
  } finally {
    // Also after a refusal: the trip may have been cancelled.
    changed(TOPIC);
  }
}
