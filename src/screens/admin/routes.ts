import { ComingScreen } from '../../components/screen/ComingScreen';
import type { Routes } from '../../lib/navigation/routes';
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
  UserDetail: { getComponent: () => ComingScreen },
  EditUser: { getComponent: () => ComingScreen },
  AddContractor: { getComponent: () => ComingScreen },
  AdminGroupDetail: { getComponent: () => ComingScreen },
  InServiceWizard: { getComponent: () => ComingScreen },
  InServiceRecord: { getComponent: () => ComingScreen },
};

export const adminTools: Routes<AdminTools> = {
  UserManagement: { getComponent: () => ComingScreen },
  AdminGroupList: { getComponent: () => ComingScreen },
  Reference: { getComponent: () => ComingScreen },
  AdminMonitor: { getComponent: () => ComingScreen },
  ImpersonateUser: { getComponent: () => ImpersonateUserScreen },
};
