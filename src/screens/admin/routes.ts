import { comingScreen } from '../../components/comingScreen';
import type { Routes } from '../../lib/routes';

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
  UserDetail: { getComponent: comingScreen },
  EditUser: { getComponent: comingScreen },
  AddContractor: { getComponent: comingScreen },
  AdminGroupDetail: { getComponent: comingScreen },
  InServiceWizard: { getComponent: comingScreen },
  InServiceRecord: { getComponent: comingScreen },
};

export const adminTools: Routes<AdminTools> = {
  UserManagement: { getComponent: comingScreen },
  AdminGroupList: { getComponent: comingScreen },
  Reference: { getComponent: comingScreen },
  AdminMonitor: { getComponent: comingScreen },
  ImpersonateUser: { getComponent: () => require('./ImpersonateUserScreen').ImpersonateUserScreen },
};
