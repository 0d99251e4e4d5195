import type { Routes } from '@/lib/navigation/routes';

import { AdminGroupDetailScreen } from './groups/AdminGroupDetailScreen';
import { InServiceWizardScreen } from './inservice/InServiceWizardScreen';
import { InServiceRecordScreen } from './inservice/InServiceRecordScreen';
import { AdminGroupListScreen } from './groups/AdminGroupListScreen';
import { ReferenceScreen } from './inservice/ReferenceScreen';
import { AdminMonitorScreen } from './monitor/AdminMonitorScreen';
import { ImpersonateUserScreen } from './ImpersonateUserScreen';
import { AddContractorScreen } from './users/AddContractorScreen';
import { EditUserScreen } from './users/EditUserScreen';
import { UserDetailScreen } from './users/UserDetailScreen';
import { UserManagementScreen } from './users/UserManagementScreen';

export type AdminRoutes = {
  UserDetail: { userId: string };
  EditUser: { userId: string };
  AddContractor: undefined;
  AdminGroupDetail: { groupId: string; groupName: string };
  InServiceWizard: { inserviceSlug: string };
  InServiceRecord: { completionId: string; inserviceSlug: string };
};

/** This area's screens in the tab "Resources". */
export type AdminTools = {
  UserManagement: undefined;
  AdminGroupList: undefined;
  Reference: undefined;
  AdminMonitor: undefined;
  ImpersonateUser: undefined;
};

export const adminRoutes: Routes<AdminRoutes> = {
  UserDetail: { getComponent: () => UserDetailScreen },
  EditUser: { getComponent: () => EditUserScreen },
  AddContractor: { getComponent: () => AddContractorScreen },
  AdminGroupDetail: { getComponent: () => AdminGroupDetailScreen },
  InServiceWizard: { getComponent: () => InServiceWizardScreen },
  InServiceRecord: { getComponent: () => InServiceRecordScreen },
};

export const adminTools: Routes<AdminTools> = {
  UserManagement: { getComponent: () => UserManagementScreen },
  AdminGroupList: { getComponent: () => AdminGroupListScreen },
  Reference: { getComponent: () => ReferenceScreen },
  AdminMonitor: { getComponent: () => AdminMonitorScreen },
  ImpersonateUser: { getComponent: () => ImpersonateUserScreen },
};
