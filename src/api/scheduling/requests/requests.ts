import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';
import type { ShiftRequestType } from '@/api/marketplace/requests';
import { toIso } from '@/api/shifts/shift';
import { resolveContractors } from '@/api/timesheets/providers';

import { decisionOf, sendAppNotifications } from './notices';
import type { RequesterStats } from './workload';

/** A provider's request for an open shift, or to cover a colleague's. People, shifts and events go by their legacy ids. */
export interface PendingShiftRequest {
  requestId: string;
  shiftId: string;
  requestType: ShiftRequestType;
  status: string;
  requesterId: string;
  requesterName: string;
  requesterPhoto?: string;
  /** Who has the shift. */
  originalProviderId?: string;
  originalProviderName?: string;
  eventId: string;
  eventName: string;
  eventTimeZone: string | null;
  facilityName: string;
  shiftType: string;
  /** Empty if the shift's times aren't known. */
  startDate: string;
  endDate: string;
  notes?: string;
  createdAt: string;
  /** Added by lists that show these figures. The reads leave them out. */
  requesterStats?: RequesterStats;
}

const MAX_REQUESTS = 100;

interface WantedRequests {
  /** The shift's legacy id. Left out for the requests of all shifts. */
  shiftId?: string;
  type?: ShiftRequestType;
}

/** The newest first. */
export async function fetchAllPendingRequests({ shiftId, type }: WantedRequests = {}): Promise<
  PendingShiftRequest[]
> {
  const client = getDataClient();
  let pending = client
    .from('shift_trade_requests')
    .select(
      'id, bubble_id, shift, requesting_provider, original_provider, request_type, status, notes, created_date',
    )
    .eq('status', 'pending')
    .order('created_date', { ascending: false })
    .limit(MAX_REQUESTS);
  if (shiftId) pending = pending.eq('shift', shiftId);
  if (type) pending = pending.eq('request_type', type);
  const { data: requests } = await pending.throwOnError();
  if (requests.length === 0) return [];

  const [{ data: shifts }, people] = await Promise.all([
    client
      .from('whole_shifts')
      .select(
        'bubble_id, type, shift_start_date, shift_end_date, event, event_name, time_zone, facility_name',
      )
      .in('bubble_id', [...new Set(requests.map(({ shift }) => shift))])
      .throwOnError(),
    resolveContractors(
      requests.flatMap((row) => [row.requesting_provider, row.original_provider ?? undefined]),
    ),
  ]);

  return requests.map((row) => {
    const shift = shifts.find(({ bubble_id }) => bubble_id === row.shift);
    const requester = people.get(row.requesting_provider);
    return {
      requestId: row.bubble_id,
      shiftId: row.shift,
      requestType: row.request_type === 'coverage' ? 'coverage' : 'open_bid',
      status: row.status,
      requesterId: row.requesting_provider,
      requesterName: requester?.name ?? 'Unknown',
      requesterPhoto: requester?.photoUrl ?? undefined,
      originalProviderId: row.original_provider ?? undefined,
      originalProviderName: people.get(row.original_provider ?? '')?.name,
      eventId: shift?.event ?? '',
      eventName: shift?.event_name?.trim() || 'Unknown Event',
      eventTimeZone: shift?.time_zone ?? null,
      facilityName: shift?.facility_name ?? '',
      shiftType: shift?.type ?? '',
      startDate: toIso(shift?.shift_start_date ?? null) ?? '',
      endDate: toIso(shift?.shift_end_date ?? null) ?? '',
      notes: row.notes ?? undefined,
      createdAt: row.created_date,
    };
  });
}

/** How many bids and coverage requests wait for a scheduler. */
export async function countPendingApprovals({ onlyBids = false } = {}): Promise<number> {
  const counted = getDataClient().rpc('pending_approval_count', onlyBids ? { p_only_bids: true } : undefined);
  return (await counted.throwOnError()).data;
}

/** Gives the shift to whoever asked for it. */
export async function approveShiftRequest(requestId: string, notes?: string): Promise<void> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient()
      .rpc('approve_shift_trade_request_tx', { p_request_bubble_id: requestId, p_notes: notes })
      .throwOnError(),
  );
  await finish(data);
}

export async function rejectShiftRequest(requestId: string, reason?: string): Promise<void> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient()
      .rpc('reject_shift_trade_request_tx', { p_request_bubble_id: requestId, p_notes: reason })
      .throwOnError(),
  );
  await finish(data);
}

async function finish(answer: unknown): Promise<void> {
  const { notifications } = decisionOf<{ notifications: unknown }>(answer);
  changed('marketplace');
  await sendAppNotifications(notifications);
}
