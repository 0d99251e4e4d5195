import type { ComponentType } from 'react';

import { buysUniforms } from '@/api/divisions';
import type { UserProfile } from '@/api/userProfile';

import { DetailsTab } from './details/DetailsTab';
import { OrdersTab } from './OrdersTab';
import type { ProfileRoutes } from './routes';
import { TrainingTab } from './training/TrainingTab';

export type ProfileTabKey = NonNullable<NonNullable<ProfileRoutes['Profile']>['initialTab']>;

interface ProfileTab {
  key: ProfileTabKey;
  label: string;
  /** Reads by itself what else it shows. */
  Content: ComponentType<{ profile: UserProfile }>;
  isFor?: (profile: UserProfile) => boolean;
}

/** What one's own profile holds, in this order. */
export const PROFILE_TABS: readonly ProfileTab[] = [
  { key: 'details', label: 'Details', Content: DetailsTab },
  { key: 'training', label: 'Training', Content: TrainingTab },
  { key: 'orders', label: 'Orders', Content: OrdersTab, isFor: buysUniforms },
];
