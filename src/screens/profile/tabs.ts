import type { ComponentType } from 'react';

import { buysUniforms } from '@/api/divisions';
import { trainingsOf } from '@/api/trainings';
import { myOrders } from '@/api/uniforms/myOrders';
import type { UserProfile } from '@/api/userProfile';
import type { Read } from '@/services/data/reads';

import { DetailsTab } from './details/DetailsTab';
import { OrdersTab } from './OrdersTab';
import type { ProfileRoutes } from './routes';
import { TrainingTab } from './training/TrainingTab';

export type ProfileTabKey = NonNullable<NonNullable<ProfileRoutes['Profile']>['initialTab']>;

interface ProfileTab {
  key: ProfileTabKey;
  label: string;
  Content: ComponentType<{ profile: UserProfile }>;
  /** What the tab loads besides the profile, to be loaded again when the user refreshes the screen. */
  read?: (userId: string) => Read<unknown>;
  isFor?: (profile: UserProfile) => boolean;
}

export const PROFILE_TABS: readonly ProfileTab[] = [
  { key: 'details', label: 'Details', Content: DetailsTab },
  { key: 'training', label: 'Training', Content: TrainingTab, read: trainingsOf },
  { key: 'orders', label: 'Orders', Content: OrdersTab, read: myOrders, isFor: buysUniforms },
];
