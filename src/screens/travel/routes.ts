import { ComingScreen } from '../../components/screen/ComingScreen';
import type { Routes } from '../../lib/navigation/routes';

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
  MyTravel: { getComponent: () => ComingScreen },
  TravelProfile: { getComponent: () => ComingScreen },
  TravelPreferences: { getComponent: () => ComingScreen },
  MyPickups: { getComponent: () => ComingScreen },
  MyBols: { getComponent: () => ComingScreen },
};
