import type { Routes } from '@/lib/navigation/routes';

import { AvailabilityScreen } from './AvailabilityScreen';
import { OfferTradeScreen } from './OfferTradeScreen';
import { RequestShiftScreen } from './RequestShiftScreen';

/** What the forms tell about the shift in question. */
type ShiftParams = {
  shiftId: string;
  eventName: string;
  facilityName?: string;
  venueName?: string;
  startDate: string;
  endDate: string;
};

export type MarketplaceRoutes = {
  RequestShift: ShiftParams & {
    requestType: 'coverage' | 'open_bid';
    /** Whose shift is covered. */
    originalProviderName?: string;
    eventTimeZone?: string | null;
  };
  OfferTrade: ShiftParams & { locationHint?: string };
  MyAvailability: undefined;
};

export const marketplaceRoutes: Routes<MarketplaceRoutes> = {
  RequestShift: { getComponent: () => RequestShiftScreen },
  OfferTrade: { getComponent: () => OfferTradeScreen },
  MyAvailability: { getComponent: () => AvailabilityScreen },
};
