import { comingScreen } from '../../components/comingScreen';
import { sheet, titled } from '../../lib/presentations';
import type { Routes } from '../../lib/routes';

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
  CreateOpsTask: { getComponent: comingScreen },
  TaskDetail: { getComponent: comingScreen, options: sheet },
  CrewTurnoutList: { getComponent: comingScreen },
  VehicleList: { getComponent: comingScreen, options: titled('Vehicle Records') },
  VehicleRecords: {
    getComponent: comingScreen,
    options: ({ route }) => titled(route.params.vehicleName ?? 'Records'),
  },
  VehicleRecordUpload: { getComponent: comingScreen, options: titled('Add Record') },
};

export const fieldOpsTools: Routes<FieldOpsTools> = {
  OpsTaskQueue: { getComponent: comingScreen },
};
