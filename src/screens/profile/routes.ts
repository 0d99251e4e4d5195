import { comingScreen } from '../../components/comingScreen';
import { fullScreenModal, risingCard } from '../../lib/presentations';
import type { Routes } from '../../lib/routes';

export type ProfileRoutes = {
  Profile: { initialTab?: 'details' | 'training' | 'orders' } | undefined;
  DigitalID: undefined;
  ScanID: undefined;
};

export const profileRoutes: Routes<ProfileRoutes> = {
  Profile: { getComponent: comingScreen },
  DigitalID: { getComponent: comingScreen, options: risingCard },
  ScanID: { getComponent: comingScreen, options: fullScreenModal },
};
