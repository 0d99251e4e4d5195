import { ComingScreen } from '../../components/screen/ComingScreen';
import { fullScreenModal, risingCard } from '../../lib/navigation/presentations';
import type { Routes } from '../../lib/navigation/routes';

export type ProfileRoutes = {
  Profile: { initialTab?: 'details' | 'training' | 'orders' } | undefined;
  DigitalID: undefined;
  ScanID: undefined;
};

export const profileRoutes: Routes<ProfileRoutes> = {
  Profile: { getComponent: () => ComingScreen },
  DigitalID: { getComponent: () => ComingScreen, options: risingCard },
  ScanID: { getComponent: () => ComingScreen, options: fullScreenModal },
};
