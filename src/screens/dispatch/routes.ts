import { coming } from '../../components/screen/coming';
import { fullScreenModal } from '../../lib/navigation/presentations';
import type { Routes } from '../../lib/navigation/routes';

import { DispatchLiteScreen } from './board/DispatchLiteScreen';
import { EventActivityLogScreen } from './log/EventActivityLogScreen';
import { UnitAssignmentsScreen } from './units/UnitAssignmentsScreen';
import { UnitDetailScreen } from './units/UnitDetailScreen';

type EventParams = { eventId: string; eventName: string };

export type DispatchRoutes = {
  /** Edits a unit's short chart of an incident; without a chart's id it starts one. */
  FieldChart: {
    chartId?: string;
    eventId: string;
    incidentId: string;
    unitIdSearchable: string;
    userId: string;
    chiefComplaint?: string;
  };
  UnitAssignments: EventParams;
  /** Without a unit's id it makes a new one. */
  UnitDetail: EventParams & { unitId: string | null };
  EventActivityLog: EventParams;
  DispatchLite: (Partial<EventParams> & { initialAction?: 'new_incident' }) | undefined;
};

export const dispatchRoutes: Routes<DispatchRoutes> = {
  FieldChart: { getComponent: coming, isUninterrupted: true },
  UnitAssignments: { getComponent: () => UnitAssignmentsScreen },
  UnitDetail: { getComponent: () => UnitDetailScreen },
  EventActivityLog: { getComponent: () => EventActivityLogScreen },
  DispatchLite: { getComponent: () => DispatchLiteScreen, options: fullScreenModal },
};
