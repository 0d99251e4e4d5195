import { comingScreen } from '../../components/comingScreen';
import type { Routes } from '../../lib/routes';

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
  MyTravel: { getComponent: comingScreen },
  TravelProfile: { getComponent: comingScreen },
  TravelPreferences: { getComponent: comingScreen },
  MyPickups: { getComponent: comingScreen },
  MyBols: { getComponent: comingScreen },
};
