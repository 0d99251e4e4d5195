import { coming } from '@/components/screen/coming';
import type { Routes } from '@/lib/navigation/routes';

import { ImpersonateUserScreen } from './ImpersonateUserScreen';

export type AdminRoutes = {
  UserDetail: { userId: string };
  EditUser: { userId: string };
  AddContractor: undefined;
  AdminGroupDetail: { groupId: string; groupName: string };
  InServiceWizard: { inserviceSlug: string };
  InServiceRecord: { completionId: string; inserviceSlug: string };
};

/** In the tab "Resources". */
export type AdminTools = {
  UserManagement: undefined;
  AdminGroupList: undefined;
  Reference: undefined;
  AdminMonitor: undefined;
  ImpersonateUser: undefined;
};

export const adminRoutes: Routes<AdminRoutes> = {
  UserDetail: { getComponent: coming },
  EditUser: { getComponent: coming },
  AddContractor: { getComponent: coming },
  AdminGroupDetail: { getComponent: coming },
  InServiceWizard: { getComponent: coming },
  InServiceRecord: { getComponent: coming },
};

export const adminTools: Routes<AdminTools> = {
  UserManagement: { getComponent: coming },
  AdminGroupList: { getComponent: coming },
  Reference: { getComponent: coming },
  AdminMonitor: { getComponent: coming },
  ImpersonateUser: { getComponent: () => ImpersonateUserScreen },
};
