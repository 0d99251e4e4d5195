import { fullScreenModal } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { DispatchLiteScreen } from './board/DispatchLiteScreen';
import { EventActivityLogScreen } from './log/EventActivityLogScreen';
import { UnitAssignmentsScreen } from './units/UnitAssignmentsScreen';
import { UnitDetailScreen } from './units/UnitDetailScreen';

type EventParams = { eventId: string; eventName: string };

export type DispatchRoutes = {
  UnitAssignments: EventParams;
  /** Without a unit's id, the screen makes a new unit. */
  UnitDetail: EventParams & { unitId: string | null };
  EventActivityLog: EventParams;
  DispatchLite: (Partial<EventParams> & { initialAction?: 'new_incident' }) | undefined;
};

export const dispatchRoutes: Routes<DispatchRoutes> = {
  UnitAssignments: { getComponent: () => UnitAssignmentsScreen },
  UnitDetail: { getComponent: () => UnitDetailScreen },
  EventActivityLog: { getComponent: () => EventActivityLogScreen },
  DispatchLite: { getComponent: () => DispatchLiteScreen, options: fullScreenModal },
};
