import { coming } from '../../components/screen/coming';
import { sheet, titled } from '../../lib/navigation/presentations';
import type { Routes } from '../../lib/navigation/routes';

export type FieldOpsRoutes = {
  CreateOpsTask: undefined;
  TaskDetail: { taskId: string };
  CrewTurnoutList: { eventId: string; eventName: string };
  VehicleList: undefined;
  VehicleRecords: { vehicleId: string; vehicleName?: string };
  VehicleRecordUpload: { vehicleId: string };
};

/** In the tab "Resources". */
export type FieldOpsTools = {
  OpsTaskQueue: { eventId?: string; eventName?: string } | undefined;
};

export const fieldOpsRoutes: Routes<FieldOpsRoutes> = {
  CreateOpsTask: { getComponent: coming },
  TaskDetail: { getComponent: coming, options: sheet },
  CrewTurnoutList: { getComponent: coming },
  VehicleList: { getComponent: coming, options: titled('Vehicle Records') },
  VehicleRecords: {
    getComponent: coming,
    options: ({ route }) => titled(route.params.vehicleName ?? 'Records'),
  },
  VehicleRecordUpload: { getComponent: coming, options: titled('Add Record') },
};

export const fieldOpsTools: Routes<FieldOpsTools> = {
  OpsTaskQueue: { getComponent: coming },
};
