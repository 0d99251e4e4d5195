import { fullScreenModal, risingCard } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { DigitalIDScreen } from './DigitalIDScreen';
import { ProfileScreen } from './ProfileScreen';
import { ScanIDScreen } from './ScanIDScreen';

export type ProfileRoutes = {
  Profile: { initialTab?: 'details' | 'training' | 'orders' } | undefined;
  DigitalID: undefined;
  ScanID: undefined;
};

export const profileRoutes: Routes<ProfileRoutes> = {
  Profile: { getComponent: () => ProfileScreen },
  DigitalID: { getComponent: () => DigitalIDScreen, options: risingCard },
  ScanID: { getComponent: () => ScanIDScreen, options: fullScreenModal },
};
