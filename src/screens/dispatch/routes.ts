import { comingScreen } from '../../components/comingScreen';
import { fullScreenModal } from '../../lib/presentations';
import type { Routes } from '../../lib/routes';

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
  FieldChart: { getComponent: comingScreen },
  UnitAssignments: { getComponent: comingScreen },
  UnitDetail: { getComponent: comingScreen },
  EventActivityLog: { getComponent: comingScreen },
  DispatchLite: { getComponent: comingScreen, options: fullScreenModal },
};
