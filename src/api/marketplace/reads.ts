import type { InfiniteData } from '@tanstack/react-query';

import type { LegacyUserId } from '@/lib/ids';
import { CROWD_PAUSE_MS, mayShow, type PagedRead, type Read } from '@/services/data/reads';

import { RESTRICTIONS } from '../venues/restriction';
import { fetchAvailabilityBlocks, type AvailabilityBlock } from './availability';
import {
  fetchMyReaffirmationPending,
  fetchSimilarOpenShifts,
  type PendingReaffirmation,
  type SimilarOpenShift,
} from './interest';
import { fetchOpenShiftsPage, type OpenShift, type OpenShiftsCursor } from './openShifts';
import { fetchMyPendingRequests, type MyShiftRequest } from './requests';
import { fetchMyShiftInterests, type ShiftResponse } from './responses';
import { fetchTradeBoard, type TradeBoardShift } from './trades';

/** The open shifts that the provider hasn't answered. */
export const openShifts = (userId: LegacyUserId): PagedRead<OpenShift> => ({
  name: ['marketplace', userId, 'open'],
  async loadPage(cursor) {
    const { shifts, nextCursor } = await fetchOpenShiftsPage(
      cursor ? (JSON.parse(cursor) as OpenShiftsCursor) : null,
    );
    return { rows: shifts, next: nextCursor && JSON.stringify(nextCursor) };
  },
  follows: [
    { table: 'offer_changes', event: 'INSERT' },
    { table: 'shift_withdrawals', event: 'INSERT' },
    { table: 'access_changes' },
    { table: 'shift_interest', event: 'UPDATE' },
    { table: 'availability_blocks' },
    ...RESTRICTIONS,
  ],
  pauseMs: CROWD_PAUSE_MS,
  // Shifts that are assigned, withdrawn or deleted only matter if this list offers one of them.
  take({ table, row }) {
    // An answer to a deleted shift no longer counts for similar shifts, which may be offered again.
    if (table === 'shift_interest') return row?.shift_id !== null;
    const isOfShifts = table === 'offer_changes' || table === 'shift_withdrawals';
    return isOfShifts && !row?.has_open && !isOffered(userId, row?.shift_ids as string[]);
  },
});

const isOffered = (userId: LegacyUserId, shiftIds: string[]) =>
  mayShow<InfiniteData<{ rows: OpenShift[] }>>(openShifts(userId).name, ({ pages }) =>
    pages.some(({ rows }) => rows.some((pool) => pool.poolShiftIds.some((id) => shiftIds.includes(id)))),
  );

export const tradeBoard = (userId: LegacyUserId): Read<TradeBoardShift[]> => ({
  name: ['marketplace', userId, 'trades'],
  load: fetchTradeBoard,
  follows: [
    { table: 'shifts', filter: 'trade_requested=eq.true' },
    { table: 'shift_trade_requests', filter: `requesting_provider=eq.${userId}` },
  ],
  isToldInPart: true,
});

export const myRequests = (userId: LegacyUserId): Read<MyShiftRequest[]> => ({
  name: ['marketplace', userId, 'requests'],
  load: () => fetchMyPendingRequests(userId),
  follows: [{ table: 'shift_trade_requests', filter: `requesting_provider=eq.${userId}` }],
});

/** What the provider has answered, and what came of it. */
export const myResponses = (userId: LegacyUserId): Read<ShiftResponse[]> => ({
  name: ['marketplace', userId, 'responses'],
  load: () => fetchMyShiftInterests(),
  follows: [
    { table: 'shift_interest' },
    { table: 'shifts', filter: `provider=eq.${userId}` },
    { table: 'availability_blocks' },
    ...RESTRICTIONS,
  ],
  isKept: true,
});

export const similarShifts = ({ shiftUuid }: Pick<OpenShift, 'shiftUuid'>): Read<SimilarOpenShift[]> => ({
  name: ['marketplace', 'similar', shiftUuid],
  load: () => fetchSimilarOpenShifts(shiftUuid),
});

/** The moved shifts of which the provider hasn't said whether they still want them. */
export const reaffirmations = (userId: LegacyUserId): Read<PendingReaffirmation[]> => ({
  name: ['marketplace', userId, 'reaffirmations'],
  load: fetchMyReaffirmationPending,
  follows: [{ table: 'shift_interest' }],
});

/** The blocks that aren't over, the earliest first. */
export const availabilityBlocks = (userId: LegacyUserId): Read<AvailabilityBlock[]> => ({
  name: ['marketplace', userId, 'availability'],
  load: () => fetchAvailabilityBlocks(),
  follows: [{ table: 'availability_blocks' }],
  isKept: true,
});
