import type { NavigatorScreenParams } from '@react-navigation/native';

import { plainCard } from '../lib/navigation/presentations';
import type { Routes } from '../lib/navigation/routes';
import { adminRoutes, type AdminRoutes } from '../screens/admin/routes';
import { authRoutes, type AuthRoutes } from '../screens/auth/routes';
import { chartRoutes, type ChartRoutes } from '../screens/charts/routes';
import { chatRoutes, type ChatRoutes, type ChatTabRoutes } from '../screens/chat/routes';
import { dispatchRoutes, type DispatchRoutes } from '../screens/dispatch/routes';
import { editorRoutes, type EditorRoutes } from '../screens/editors/routes';
import { eventRoutes, type EventRoutes } from '../screens/events/routes';
import { fieldOpsRoutes, type FieldOpsRoutes } from '../screens/fieldops/routes';
import { galleryRoutes, type GalleryRoutes } from '../screens/gallery/routes';
import { marketplaceRoutes, type MarketplaceRoutes } from '../screens/marketplace/routes';
import { profileRoutes, type ProfileRoutes } from '../screens/profile/routes';
import { projectRoutes, type ProjectRoutes } from '../screens/projects/routes';
import { recruitmentRoutes, type RecruitmentRoutes } from '../screens/recruitment/routes';
import { schedulingRoutes, type SchedulingRoutes } from '../screens/scheduling/routes';
import { shiftRoutes, type ShiftRoutes } from '../screens/shifts/routes';
import { smsRoutes, type SmsRoutes } from '../screens/sms/routes';
import { supportRoutes, type SupportRoutes } from '../screens/support/routes';
import { timesheetRoutes, type TimesheetRoutes } from '../screens/timesheets/routes';
import { uniformRoutes, type UniformRoutes } from '../screens/uniforms/routes';
import { MainTabs } from './tabs/MainTabs';
import type { MoreRoutes, TabRoutes } from './tabs/routes';

type MainRoutes = { Main: NavigatorScreenParams<TabRoutes> | undefined };

export type SignedInRoutes = MainRoutes &
  AdminRoutes &
  ChartRoutes &
  ChatRoutes &
  DispatchRoutes &
  EditorRoutes &
  EventRoutes &
  FieldOpsRoutes &
  GalleryRoutes &
  MarketplaceRoutes &
  ProfileRoutes &
  ProjectRoutes &
  RecruitmentRoutes &
  SchedulingRoutes &
  ShiftRoutes &
  SmsRoutes &
  SupportRoutes &
  TimesheetRoutes &
  UniformRoutes;

/** Every route by its name. Those inside the tabs can be opened from everywhere without naming the tab. */
export type RootStackParamList = SignedInRoutes & AuthRoutes & TabRoutes & ChatTabRoutes & MoreRoutes;

declare global {
  namespace ReactNavigation {
    // eslint-disable-next-line @typescript-eslint/no-empty-object-type -- only an interface can be added to
    interface RootParamList extends RootStackParamList {}
  }
}

const mainRoutes: Routes<MainRoutes> = {
  Main: { getComponent: () => MainTabs, options: plainCard },
};

/** The first route of a table is the one that shows first. */
export const signedInRoutes: Routes<SignedInRoutes> = {
  ...mainRoutes,
  ...adminRoutes,
  ...chartRoutes,
  ...chatRoutes,
  ...dispatchRoutes,
  ...editorRoutes,
  ...eventRoutes,
  ...fieldOpsRoutes,
  ...galleryRoutes,
  ...marketplaceRoutes,
  ...profileRoutes,
  ...projectRoutes,
  ...recruitmentRoutes,
  ...schedulingRoutes,
  ...shiftRoutes,
  ...smsRoutes,
  ...supportRoutes,
  ...timesheetRoutes,
  ...uniformRoutes,
};

export const signedOutRoutes: Routes<AuthRoutes> = authRoutes;
