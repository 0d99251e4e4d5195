import { ComingScreen } from '../../components/screen/ComingScreen';
import { modal } from '../../lib/navigation/presentations';
import type { Routes } from '../../lib/navigation/routes';

export type SchedulingRoutes = {
  DeclineBidder: {
    poolShiftBubbleIds: string[];
    userBubbleId: string;
    userName?: string;
    primaryRole?: string;
    avatarUrl?: string;
  };
  EditShift: {
    shiftId: string;
    /** The shift as the opener knows it. */
    eventName?: string;
    shiftType?: string;
    status?: string;
    startDate?: string;
    endDate?: string;
    providerId?: string;
    providerName?: string;
  };
  CreateShift:
    | {
        preselectedEventId?: string;
        preselectedEventName?: string;
        /** A day of the event, such as "2026-07-04". */
        defaultDate?: string;
      }
    | undefined;
  CreateEvent: undefined;
  AssignmentPicker: {
    mode: 'facility' | 'unit' | 'operations';
    eventId: string;
    fieldKey: string;
    selectedId?: string;
  };
  AdminShiftDetail: { shiftId: string; providerName?: string; providerPhotoUrl?: string };
  UnpublishedShifts: undefined;
  ShiftTypePicker: { currentType: string; fieldKey: string };
  BlockReason: { date: string; initialReason: string };
  SchedulingSearch: undefined;
  PendingApprovals: undefined;
  OpenShifts: undefined;
  ActiveShiftsToday: undefined;
  RecentEvents: undefined;
  EventsList: { filter?: 'all' | 'today' | 'upcoming'; title?: string } | undefined;
};

/** In the tab "Resources". */
export type SchedulingTools = {
  Scheduling: undefined;
  SchedulingCalendar: undefined;
  QuickCreateEvent: undefined;
  CreateEventSimple: undefined;
};

export const schedulingRoutes: Routes<SchedulingRoutes> = {
  DeclineBidder: { getComponent: () => ComingScreen, options: modal },
  EditShift: { getComponent: () => ComingScreen },
  CreateShift: { getComponent: () => ComingScreen },
  CreateEvent: { getComponent: () => ComingScreen },
  AssignmentPicker: { getComponent: () => ComingScreen },
  AdminShiftDetail: { getComponent: () => ComingScreen },
  UnpublishedShifts: { getComponent: () => ComingScreen },
  ShiftTypePicker: { getComponent: () => ComingScreen },
  BlockReason: { getComponent: () => ComingScreen },
  SchedulingSearch: { getComponent: () => ComingScreen },
  PendingApprovals: { getComponent: () => ComingScreen },
  OpenShifts: { getComponent: () => ComingScreen },
  ActiveShiftsToday: { getComponent: () => ComingScreen },
  RecentEvents: { getComponent: () => ComingScreen },
  EventsList: { getComponent: () => ComingScreen },
};

export const schedulingTools: Routes<SchedulingTools> = {
  Scheduling: { getComponent: () => ComingScreen },
  SchedulingCalendar: { getComponent: () => ComingScreen },
  QuickCreateEvent: { getComponent: () => ComingScreen },
  CreateEventSimple: { getComponent: () => ComingScreen },
};
