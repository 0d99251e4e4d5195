/*
 * Ties the names of this area's routes to their params and to their screens. Two pairs belong
 * together: FieldOpsRoutes with fieldOpsRoutes, and FieldOpsTools with fieldOpsTools, so a new
 * screen needs an entry in both halves of its pair. Screens import these types back with `import
 * type`, which leaves no import at run time and so no cycle.
 */
import type { LegacyUserId } from '@/lib/ids';
import { risingCard, sheet, titled } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { FieldChartScreen } from './fieldChart/FieldChartScreen';
import { VehicleListScreen } from './fleet/VehicleListScreen';
import { VehicleRecordsScreen } from './fleet/VehicleRecordsScreen';
import { VehicleRecordUploadScreen } from './fleet/VehicleRecordUploadScreen';
import { CreateOpsTaskScreen } from './opsTasks/CreateOpsTaskScreen';
import { OpsTaskQueueScreen } from './opsTasks/OpsTaskQueueScreen';
import { TaskDetailScreen } from './opsTasks/TaskDetailScreen';
import { ReturnEquipmentScreen } from './turnout/ReturnEquipmentScreen';
import { CrewTurnoutListScreen } from './turnout/roster/CrewTurnoutListScreen';
import { CrewTurnoutWizardScreen } from './turnout/wizard/CrewTurnoutWizardScreen';
import type { TurnoutCrewMember } from './turnout/wizard/useTurnoutForm';

export type FieldOpsRoutes = {
  /** Edits a unit's short chart of an incident; without a chart's id it starts one. */
  FieldChart: {
    chartId?: string;
    eventId: string;
    incidentId: string;
    unitIdSearchable: string;
    userId: string;
    chiefComplaint?: string;
  };
  /**
   * `undefined` means that the route takes no params.
   */
  CreateOpsTask: undefined;
  TaskDetail: { taskId: string };
  CrewTurnoutList: { eventId: string; eventName: string };
  CrewTurnoutWizard: {
    eventId: string;
    /**
     * Optional here, unlike in CrewTurnoutList: HeldEquipment opens the wizard with just an
     * event's id and a person.
     */
    eventName?: string;
    /** Whose equipment changes. Without it, the user chooses somebody. */
    person?: TurnoutCrewMember;
    /** The `tourKey` of a unit's tour, to equip only its crew. */
    tour?: string;
  };
  ReturnEquipment: { eventId: string; providerId: LegacyUserId };
  VehicleList: undefined;
  VehicleRecords: { vehicleId: string; vehicleName?: string };
  VehicleRecordUpload: { vehicleId: string };
};

/** This area's screens in the tab "Resources". */
export type FieldOpsTools = {
  /**
   * Both the params and each field may be absent: with no id the queue keeps its event, and with
   * an id alone the screen loads the name.
   */
  OpsTaskQueue: { eventId?: string; eventName?: string } | undefined;
};

/**
 * Each getComponent is a function, so the screen is looked up when it is needed. FieldChart's
 * getId tells charts apart: going from one chart to another opens a second screen instead of
 * giving the first one new params.
 */
export const fieldOpsRoutes: Routes<FieldOpsRoutes> = {
  FieldChart: { getComponent: () => FieldChartScreen, getId: ({ params }) => params.chartId },
  CreateOpsTask: { getComponent: () => CreateOpsTaskScreen },
  TaskDetail: { getComponent: () => TaskDetailScreen, options: sheet },
  CrewTurnoutList: { getComponent: () => CrewTurnoutListScreen },
  CrewTurnoutWizard: { getComponent: () => CrewTurnoutWizardScreen, options: risingCard },
  ReturnEquipment: { getComponent: () => ReturnEquipmentScreen, options: risingCard },
  VehicleList: { getComponent: () => VehicleListScreen, options: titled('Vehicle Records') },
  VehicleRecords: {
    getComponent: () => VehicleRecordsScreen,
    // A function, because the title depends on the params: the vehicle's name, or 'Records'
    // without one.
    options: ({ route }) => titled(route.params.vehicleName ?? 'Records'),
  },
  VehicleRecordUpload: { getComponent: () => VehicleRecordUploadScreen, options: titled('Add Record') },
};

export const fieldOpsTools: Routes<FieldOpsTools> = {
  OpsTaskQueue: { getComponent: () => OpsTaskQueueScreen },
};
