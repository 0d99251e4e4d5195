/*
 * Loads shifts for schedulers and wraps the loads as reads, each with a name and the tables whose
 * changes concern it. The lists, the single shift and the board all go through `fetchAdminShifts`,
 * which picks the legacy service or the database and, for the latter, fills in the providers'
 * names and photos. The board then takes the event ids out of its shifts and asks for the patient
 * counts of those events, so its second request has to wait for the first.
 */
import type { LegacyUserId } from '@/lib/ids';
import { resolveVenueLocation, type VenueAddressRow } from '@/lib/places/venueAddress';
import { allRows } from '@/services/data/allRows';
import type { Feed } from '@/services/data/live';
import { CROWD_PAUSE_MS, queries, type Read } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';
import { needsLegacyRoad } from '@/api/marketplace/legacyRoad';
import { resolveContractors } from '@/api/timesheets/providers';

import { fetchLegacyShifts } from '../legacyShifts';
import { isOpenShift } from './shiftStatus';

/** A shift as schedulers list it, drafts too. */
export interface AdminShift {
  shiftId: string;
  /**
   * Empty, not null, when the shift has no event.
   */
  eventId: string;
  eventName: string;
  projectLabel: string | null;
  /** The venue's, else the event's own. */
  eventTimeZone: string | null;
  facilityName: string;
  venueId: string | null;
  venueName: string;
  venueAddress: string | null;
  shiftType: string;
  startDate: string;
  endDate: string;
  status: string;
  /**
   * Derived from the status and the provider, not from the status alone: an 'Assigned' shift
   * without a provider is open, and an 'Open' one with a provider is not.
   */
  isOpen: boolean;
  providerId?: LegacyUserId;
  providerName?: string;
  providerPhotoUrl?: string;
  /** The provider no longer works for the firm, and somebody else has to come. */
  isProviderGone?: boolean;
  confirmation: string | null;
  enrouteTime: string | null;
  /** When the provider expects to arrive, if they have told. */
  sharedEta: string | null;
  clockInTime: string | null;
  clockOutTime: string | null;
  notes: string | null;
  techBagRequired: boolean;
  pendingInterestCount: number;
  pendingTradeCount: number;
}

export interface ShiftQueryOptions {
  eventId?: string;
  status?: string;
  /** Shifts that overlap the span. */
  overlapStart?: Date;
  overlapEnd?: Date;
  /** Shifts inside the span. */
  dateFrom?: Date;
  dateTo?: Date;
  shiftId?: string;
}

/** All shifts that match, the earliest first. From the legacy service, these are at most 50. */
export async function fetchAdminShifts(options: ShiftQueryOptions = {}): Promise<AdminShift[]> {
  if (needsLegacyRoad()) return fetchLegacyShifts(options);
  // `from` goes on as the number of rows to skip, so the list can be longer than one answer.
  // Options left undefined drop out of the JSON, and `throwOnError` makes a failed page reject the
  // whole load instead of leaving a gap.
  const rows = await allRows((from) =>
    getDataClient()
      .rpc('scheduling_shifts', {
        p_event: options.eventId,
        p_status: options.status,
        p_shift: options.shiftId,
        p_overlap_start: options.overlapStart?.toISOString(),
        p_overlap_end: options.overlapEnd?.toISOString(),
        p_from: options.dateFrom?.toISOString(),
        p_to: options.dateTo?.toISOString(),
        p_skip: from,
      })
      .throwOnError(),
  );
  const people = await resolveContractors(rows.map(({ provider }) => provider || undefined));
  return rows.map((row) => {
    // A provider whom the lookup doesn't find is named 'Unknown', while a shift without a provider
    // has no name at all, so the two can be told apart.
    const provider = people.get(row.provider ?? '');
    return {
      shiftId: row.shift_id,
      eventId: row.event_id ?? '',
      eventName: row.event_name || 'Unknown Event',
      projectLabel: row.project_label,
      eventTimeZone: row.time_zone,
      facilityName: row.facility_name ?? '',
      venueId: row.venue_id,
      venueName: row.venue_name ?? '',
      venueAddress: resolveVenueLocation(row.venue_address as VenueAddressRow | null).address || null,
      shiftType: row.type ?? '',
      startDate: row.shift_start_date ?? '',
      endDate: row.shift_end_date ?? '',
      status: row.status,
      isOpen: isOpenShift({ status: row.status, provider: row.provider }),
      providerId: row.provider || undefined,
      providerName: row.provider ? (provider?.name ?? 'Unknown') : undefined,
      providerPhotoUrl: provider?.photoUrl ?? undefined,
      isProviderGone: row.is_forsaken,
      confirmation: row.confirmation,
      enrouteTime: row.enroute,
      sharedEta: row.enroute_eta,
      clockInTime: row.clock_in,
      clockOutTime: row.clock_out,
      notes: row.shift_notes,
      techBagRequired: row.tech_bag_required ?? false,
      pendingInterestCount: row.interested,
      pendingTradeCount: row.trades,
    };
  });
}

const FOLLOWS: readonly Feed[] = [
  { table: 'shifts' },
  { table: 'shift_interest' },
  { table: 'shift_withdrawals' },
];

/**
 * `options` is a function so that it runs at each load. For the open shifts, `dateFrom` is thus
 * the time of the load, not the time when the read was made, and the name can stay the same.
 */
const listOf = (
  name: (string | number)[],
  options: () => ShiftQueryOptions,
  follows = FOLLOWS,
): Read<AdminShift[]> => ({
  name: ['marketplace', 'admin-shifts', ...name],
  load: () => fetchAdminShifts(options()),
  follows,
  isKept: true,
});

/**
 * Interest and shifts are followed for this event alone, withdrawals for all events.
 */
export const eventShifts = (eventId: string) =>
  listOf(['event', eventId], () => ({ eventId }), [
    { table: 'shifts', filter: `event=eq.${eventId}` },
    { table: 'shift_interest', filter: `event=eq.${eventId}` },
    { table: 'shift_withdrawals' },
  ]);

/** The open shifts from now on. */
export const openAdminShifts = () =>
  listOf(['open'], () => ({ status: 'Open', dateFrom: new Date(serverNow()) }));

export const unpublishedShifts = () => listOf(['unpublished'], () => ({ status: 'Unpublished' }));

/** Null when the shift is gone. */
export const adminShift = (shiftId: string): Read<AdminShift | null> => ({
  name: ['marketplace', 'admin-shifts', 'one', shiftId],
  // The load gives a list even for one id. Its first item is undefined when nothing matches, which
  // becomes null here.
  load: async () => (await fetchAdminShifts({ shiftId }))[0] ?? null,
  follows: [{ table: 'shifts', filter: `bubble_id=eq.${shiftId}` }],
});

/** Patients of an event: all, those whose chart is in progress, and those taken to a hospital. */
export interface EventChartCounts {
  tpc: number;
  cip: number;
  htx: number;
}

export interface ActiveUpcomingSnapshot {
  shifts: AdminShift[];
  /** By the event's id. Events without patients are missing. */
  chartCounts: Record<string, EventChartCounts>;
}

/** Today and the next two days, by the phone's calendar. */
export function getActiveUpcomingWindow(now = new Date()): {
  overlapStart: Date;
  overlapEnd: Date;
  key: string;
} {
  // The constructor carries days past the end of a month over: on 30 January, `midnight(3)` is 2
  // February, when the third day ends. It also stays at midnight when the clocks change, which
  // adding 72 hours wouldn't.
  const midnight = (days: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days);
  // `getMonth` counts from 0, hence the 1. With the padding, 5 March 2031 becomes '2031-03-05'.
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()];
  const key = day.map((part) => String(part).padStart(2, '0')).join('-');
  return { overlapStart: midnight(0), overlapEnd: midnight(3), key };
}

const BOARD = ['marketplace', 'active-upcoming'] as const;
// The scheduling home loads the board ahead, so opening the board soon after doesn't load it again.
queries.setQueryDefaults(BOARD, { staleTime: 60_000 });

export const activeUpcoming = (now = new Date(serverNow())): Read<ActiveUpcomingSnapshot> => {
  // The name and the span come from the same `now`. A reload after midnight thus still loads the
  // days that the name stands for, and it takes a new call to move on to the next day.
  const { key, ...span } = getActiveUpcomingWindow(now);
  return {
    name: [...BOARD, key],
    async load() {
      const shifts = await fetchAdminShifts(span);
      // Shifts of the same event would repeat its id, and those without an event have an empty
      // one, which must not be asked for.
      const eventIds = [...new Set(shifts.map(({ eventId }) => eventId).filter(Boolean))];
      return { shifts, chartCounts: await fetchChartCounts(eventIds) };
    },
    follows: [...FOLLOWS, { table: 'chart_cards' }],
    pauseMs: CROWD_PAUSE_MS,
    isKept: true,
  };
};

async function fetchChartCounts(eventIds: string[]): Promise<Record<string, EventChartCounts>> {
  if (eventIds.length === 0) return {};
  const { data } = await getDataClient()
    .rpc('get_chart_counts_of_events', { p_event_ids: eventIds })
    .throwOnError();
  return Object.fromEntries(data.map(({ event_id, ...counts }) => [event_id, counts]));
}
