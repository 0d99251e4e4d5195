import type { Routes } from '@/lib/navigation/routes';

import { MyBolsScreen } from './loads/MyBolsScreen';
import { MyPickupsScreen } from './MyPickupsScreen';
import { MyTravelScreen } from './MyTravelScreen';
import { TravelPreferencesScreen } from './TravelPreferencesScreen';
import { TravelProfileScreen } from './TravelProfileScreen';

/** Screens in the tab "Resources". */
export type TravelTools = {
  MyTravel: undefined;
  TravelProfile: undefined;
  TravelPreferences: { requestId: string };
  MyPickups: undefined;
  MyBols: undefined;
};

export const travelTools: Routes<TravelTools> = {
  MyTravel: { getComponent: () => MyTravelScreen },
  TravelProfile: { getComponent: () => TravelProfileScreen },
  TravelPreferences: { getComponent: () => TravelPreferencesScreen },
  MyPickups: { getComponent: () => MyPickupsScreen },
  MyBols: { getComponent: () => MyBolsScreen },
};
