import { coming } from '@/components/screen/coming';
import type { Routes } from '@/lib/navigation/routes';

/** In the tab "Resources". */
export type TravelTools = {
  MyTravel: undefined;
  TravelProfile: undefined;
  TravelPreferences: {
    requestId: string;
    eventTz: string | null;
    airportCode: string | null;
    outboundEarliestAt: string | null;
    returnEarliestAt: string | null;
    notes: string | null;
  };
  MyPickups: undefined;
  MyBols: undefined;
};

export const travelTools: Routes<TravelTools> = {
  MyTravel: { getComponent: coming },
  TravelProfile: { getComponent: coming },
  TravelPreferences: { getComponent: coming },
  MyPickups: { getComponent: coming },
  MyBols: { getComponent: coming },
};
