import { coming } from '../../components/screen/coming';
import type { Routes } from '../../lib/navigation/routes';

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
  RequestShift: { getComponent: coming },
  OfferTrade: { getComponent: coming },
  MyAvailability: { getComponent: coming },
};
