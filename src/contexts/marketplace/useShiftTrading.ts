import { useEffect } from 'react';

import { hasScheduleConflict } from '@/api/marketplace/eligibility';
import type { OpenShift } from '@/api/marketplace/openShifts';
import { myRequests, openShifts, tradeBoard } from '@/api/marketplace/reads';
import type { MyShiftRequest } from '@/api/marketplace/requests';
import { SHIFT_TRADES_ENABLED, type TradeBoardShift } from '@/api/marketplace/trades';
import { isOn } from '@/api/shifts/activeShift';
import type { Shift } from '@/api/shifts/shift';
import { isConfirmWindowOpen } from '@/api/shifts/timing';
import { useStore } from '@/lib/state/store';
import { useOnceShown } from '@/lib/state/useOnceShown';

import { useLoaded, type Loaded } from '../data/useLoaded';
import { usePages, type LoadedPages } from '../data/usePages';
import { useServerNow } from '../data/useServerNow';
import { useAuth } from '../session/AuthProvider';
import { useShift } from '../shifts/ShiftProvider';
import { answering, respondToPool } from './answering';
import { dismissedTrades, dismissTrade, readDismissedTrades } from './dismissedTrades';

export interface ShiftTrading {
  /** The open shifts that the provider may still answer. */
  openShifts: LoadedPages<OpenShift>;
  /** Colleagues' shifts that the provider has neither dismissed nor asked for. */
  tradeBoard: Loaded<TradeBoardShift[]>;
  pendingRequests: MyShiftRequest[];
  /** The provider's own shift that overlaps with this one. */
  conflictOf(shift: Pick<Shift, 'startDate' | 'endDate'>): Shift | null;
  /**
   * Answers a pool of open shifts. The pool is hidden at once, and comes back if the answer fails. Resolves to how many of
   * its shifts took the answer: none if they have gone to others meanwhile.
   */
  respond: typeof respondToPool;
  dismissTrade: typeof dismissTrade;
}

/**
 * The marketplace as the signed-in provider sees it. All components that use this share one load of each list. Nothing is
 * loaded while `isWanted` is false everywhere.
 */
export function useShiftTrading(isWanted = true): ShiftTrading {
  const { user } = useAuth();
  const userId = isWanted ? user?.userId : undefined;
  const { upcomingShifts } = useShift();
  const open = usePages(userId ? openShifts(userId) : null);
  const tradesOf = SHIFT_TRADES_ENABLED ? userId : undefined;
  const offers = useLoaded(tradesOf ? tradeBoard(tradesOf) : null);
  const requests = useLoaded(tradesOf ? myRequests(tradesOf) : null).data ?? [];
  const underWay = useStore(answering);
  const { ids: dismissed } = useStore(dismissedTrades);
  useEffect(() => void readDismissedTrades(), []);

  const requestOf = (shiftId: string) => requests.find((request) => request.shiftId === shiftId)?.requestId;
  const own = upcomingShifts.filter(isOn);
  return {
    openShifts: {
      ...open,
      data: open.data
        ?.filter(({ groupKey }) => !underWay[groupKey])
        .map((pool) => withRequest(pool, requestOf(pool.shiftBubbleId))),
    },
    tradeBoard: {
      ...offers,
      data: offers.data?.filter(({ shiftId }) => !dismissed.includes(shiftId) && !requestOf(shiftId)),
    },
    pendingRequests: requests,
    conflictOf: (shift) => hasScheduleConflict(shift, own),
    respond: respondToPool,
    dismissTrade,
  };
}

function withRequest(pool: OpenShift, userRequestId: string | undefined): OpenShift {
  return userRequestId ? { ...pool, userHasRequested: true, userRequestId } : pool;
}

/** What waits for the provider in the Shifts tab: shifts to confirm, and offers to answer. */
export function useShiftsBadge(): number {
  const userId = useAuth().user?.userId;
  const { upcomingShifts } = useShift();
  const trading = useShiftTrading(useOnceShown());
  const now = useServerNow();
  const unconfirmed = upcomingShifts.filter(
    (shift) => isOn(shift) && shift.providerId === userId && isConfirmWindowOpen(shift, now),
  );
  const toAnswer = (offers: (OpenShift | TradeBoardShift)[] = []) =>
    new Set(
      offers
        .filter((offer) => !offer.userHasRequested && !trading.conflictOf(offer))
        .map(({ eventId, shiftType, startDate, endDate }) =>
          [eventId, shiftType, startDate, endDate].join('|'),
        ),
    ).size;
  return unconfirmed.length + toAnswer(trading.openShifts.data) + toAnswer(trading.tradeBoard.data);
}
