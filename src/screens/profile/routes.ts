import { coming } from '@/components/screen/coming';
import { fullScreenModal, risingCard } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { DigitalIDScreen } from './DigitalIDScreen';
import { ScanIDScreen } from './ScanIDScreen';

export type ProfileRoutes = {
  Profile: { initialTab?: 'details' | 'training' | 'orders' } | undefined;
  DigitalID: undefined;
  ScanID: undefined;
};

export const profileRoutes: Routes<ProfileRoutes> = {
  Profile: { getComponent: coming },
  DigitalID: { getComponent: () => DigitalIDScreen, options: risingCard },
  ScanID: { getComponent: () => ScanIDScreen, options: fullScreenModal },
};
