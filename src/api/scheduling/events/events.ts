import type { Database } from '@sentrova/api';

import type { Read } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

/** An event and how well it is staffed. With a time span the figures cover the shifts in it. */
export interface EventStaffingSummary {
  eventId: string;
  eventName: string;
  /** Empty when unknown. */
  startDate: string;
  endDate: string;
  venueId?: string;
  venueName: string;
  venueCity: string;
  /** The venue's, else the event's own. */
  venueTimezone: string | null;
  status: string;
  projectLabel?: string;
  totalShifts: number;
  filledShifts: number;
  openShifts: number;
  confirmedShifts: number;
  unpublishedShifts: number;
  earliestShiftStart?: string;
  latestShiftEnd?: string;
  /** On how many days of the event's calendar shifts begin. */
  shiftDateCount: number;
  /** Open shifts that somebody wants. */
  pendingRequestCount: number;
  pendingTradeCount: number;
}

export interface EventQueryOptions {
  limit?: number;
  search?: string;
  upcomingOnly?: boolean;
  /** Give `dateFrom` and `dateTo`, or neither. */
  dateFrom?: Date;
  dateTo?: Date;
  venueId?: string;
  /** The latest first: by their start, or by when they were made or changed. */
  order?: 'start' | 'created' | 'modified';
}

const MAX_SEARCH_LENGTH = 100;

export async function fetchStaffedEvents(options: EventQueryOptions = {}): Promise<EventStaffingSummary[]> {
  const { search, upcomingOnly, dateFrom, dateTo, venueId, order } = options;
  const { data } = await getDataClient()
    .rpc('scheduling_events', {
      p_search: search?.trim().slice(0, MAX_SEARCH_LENGTH),
      p_upcoming: upcomingOnly,
      p_from: dateFrom?.toISOString(),
      p_to: dateTo?.toISOString(),
      p_venue: venueId,
      p_order: order,
      p_limit: options.limit ?? (search === undefined ? 100 : 200),
    })
    .throwOnError();
  return data.map(toSummary);
}

type EventRow = Database['public']['Functions']['scheduling_events']['Returns'][number];

function toSummary(row: EventRow): EventStaffingSummary {
  return {
    eventId: row.event_id,
    eventName: row.event_name || 'Unnamed Event',
    startDate: row.start_date ?? '',
    endDate: row.end_date ?? '',
    venueId: row.venue_id ?? undefined,
    venueName: row.venue_name ?? '',
    venueCity: row.venue_city ?? '',
    venueTimezone: row.time_zone,
    status: row.status ?? '',
    projectLabel: row.project_label ?? undefined,
    totalShifts: row.total_shifts,
    filledShifts: row.filled_shifts,
    openShifts: row.total_shifts - row.filled_shifts,
    confirmedShifts: row.confirmed_shifts,
    unpublishedShifts: row.unpublished_shifts,
    earliestShiftStart: row.earliest_shift_start ?? undefined,
    latestShiftEnd: row.latest_shift_end ?? undefined,
    shiftDateCount: row.shift_date_count,
    pendingRequestCount: row.pending_request_count,
    pendingTradeCount: row.pending_trade_count,
  };
}

export const staffedEvents = (options: EventQueryOptions = {}): Read<EventStaffingSummary[]> => ({
  name: ['marketplace', 'events', JSON.stringify(options)],
  load: () => fetchStaffedEvents(options),
  follows: [
    { table: 'events' },
    { table: 'shifts' },
    { table: 'shift_withdrawals' },
    { table: 'shift_interest' },
    { table: 'shift_trade_requests' },
  ],
  isKept: !options.search,
});

/** Events of the phone's day. */
export function todaysEvents(now = new Date(serverNow())): Read<EventStaffingSummary[]> {
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()];
  return staffedEvents({ dateFrom: new Date(year, month, day), dateTo: new Date(year, month, day + 1) });
}

export const recentEvents = (order: 'created' | 'modified' = 'created'): Read<EventStaffingSummary[]> =>
  staffedEvents({ order, limit: 50 });
