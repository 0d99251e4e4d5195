import { RESTRICTIONS } from '@/api/venues/restriction';
import { CROWD_PAUSE_MS, type PagedRead, type Read } from '@/services/data/reads';

import { fetchShiftActivityLog, type ShiftActivityRow } from './shifts/history';
import {
  fetchPendingApprovalGroups,
  fetchShiftResponses,
  withWorkload,
  type AdminShiftResponse,
  type ApprovalGroup,
} from './requests/pools';
import {
  countPendingApprovals,
  fetchAllPendingRequests,
  type PendingShiftRequest,
} from './requests/requests';

import { workloadAround, type Decision, type RequesterStats } from './requests/workload';

// All reads of this file are named below "marketplace", so that whatever the user changes there loads them anew.

const POOL_FEEDS = [
  { table: 'shift_interest' },
  { table: 'shifts' },
  { table: 'availability_blocks' },
  ...RESTRICTIONS,
];

/** The pools with openings left that somebody waits for, the earliest first. */
export const approvalGroups = (atOnce = 25): PagedRead<ApprovalGroup> => ({
  name: ['marketplace', 'pools'],
  async loadPage(cursor) {
    const after = cursor ? (JSON.parse(cursor) as Pick<ApprovalGroup, 'startDate' | 'groupKey'>) : null;
    const rows = await withWorkload(await fetchPendingApprovalGroups({ limit: atOnce, after }));
    const { startDate, groupKey } = rows.at(-1) ?? {};
    return { rows, next: rows.length < atOnce ? null : JSON.stringify({ startDate, groupKey }) };
  },
  follows: POOL_FEEDS,
});

/** The pool that this shift (by its legacy id) belongs to, as long as it has openings. */
export const groupOfShift = (shiftBubbleId: string): Read<ApprovalGroup | null> => ({
  name: ['marketplace', 'pools', shiftBubbleId],
  async load() {
    const [group] = await withWorkload(await fetchPendingApprovalGroups({ shiftId: shiftBubbleId }));
    return group ?? null;
  },
  follows: [
    { table: 'shift_interest' },
    { table: 'shifts', filter: `bubble_id=eq.${shiftBubbleId}` },
    { table: 'availability_blocks' },
    ...RESTRICTIONS,
  ],
});

/** What each requester of the queue works around the time that is asked for. */
export const workloadOfQueue = (
  decisions: readonly Decision[],
): Read<Map<string, Map<string, RequesterStats>>> => ({
  name: ['marketplace', 'workload', JSON.stringify(decisions)],
  load: () => workloadAround(decisions),
});

/** The event's pools that somebody has asked for. */
export const groupsOfEvent = (eventId: string): Read<ApprovalGroup[]> => ({
  name: ['marketplace', 'pools', 'event', eventId],
  async load() {
    const groups = await fetchPendingApprovalGroups({ eventId });
    return withWorkload(groups.filter(({ interestedBidders }) => interestedBidders.length > 0));
  },
  follows: [
    { table: 'shift_interest', filter: `event=eq.${eventId}` },
    { table: 'shifts', filter: `event=eq.${eventId}` },
    { table: 'availability_blocks' },
    ...RESTRICTIONS,
  ],
});

export const pendingApprovalCount = (): Read<number> => ({
  name: ['marketplace', 'pending-approval-count'],
  load: () => countPendingApprovals(),
  follows: [...POOL_FEEDS, { table: 'shift_trade_requests' }],
  pauseMs: CROWD_PAUSE_MS,
});

/** The bids on all pools, also on those that the queue hasn't shown yet. */
export const pendingBidCount = (): Read<number> => ({
  name: ['marketplace', 'pending-approval-count', 'bids'],
  load: () => countPendingApprovals({ onlyBids: true }),
  follows: POOL_FEEDS,
});

/** The requests to cover colleagues' shifts. */
export const pendingRequests = (): Read<PendingShiftRequest[]> => ({
  name: ['marketplace', 'pending-requests'],
  load: () => fetchAllPendingRequests({ type: 'coverage' }),
  follows: [{ table: 'shift_trade_requests' }],
});

/** The requests to cover this shift. */
export const coverageRequests = (shiftBubbleId: string): Read<PendingShiftRequest[]> => ({
  name: ['marketplace', 'pending-requests', shiftBubbleId],
  load: () => fetchAllPendingRequests({ shiftId: shiftBubbleId, type: 'coverage' }),
  follows: [{ table: 'shift_trade_requests', filter: `shift=eq.${shiftBubbleId}` }],
});

export const shiftResponses = (shiftBubbleId: string): Read<AdminShiftResponse[]> => ({
  name: ['marketplace', 'shift-responses', shiftBubbleId],
  load: () => fetchShiftResponses(shiftBubbleId),
  follows: [{ table: 'shift_interest', filter: `shift_bubble_id=eq.${shiftBubbleId}` }],
});

export const shiftHistory = (shiftBubbleId: string): Read<ShiftActivityRow[]> => ({
  name: ['marketplace', 'shift-history', shiftBubbleId],
  load: () => fetchShiftActivityLog(shiftBubbleId),
  follows: [
    { table: 'activity_events', filter: `entity_id=eq.${shiftBubbleId}` },
    // Only schedulers can follow `activity_events`. Others follow the shift itself.
    { table: 'shifts', filter: `bubble_id=eq.${shiftBubbleId}` },
  ],
});
