import { comingScreen } from '../../components/comingScreen';
import { modal } from '../../lib/presentations';
import type { Routes } from '../../lib/routes';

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
  DeclineBidder: { getComponent: comingScreen, options: modal },
  EditShift: { getComponent: comingScreen },
  CreateShift: { getComponent: comingScreen },
  CreateEvent: { getComponent: comingScreen },
  AssignmentPicker: { getComponent: comingScreen },
  AdminShiftDetail: { getComponent: comingScreen },
  UnpublishedShifts: { getComponent: comingScreen },
  ShiftTypePicker: { getComponent: comingScreen },
  BlockReason: { getComponent: comingScreen },
  SchedulingSearch: { getComponent: comingScreen },
  PendingApprovals: { getComponent: comingScreen },
  OpenShifts: { getComponent: comingScreen },
  ActiveShiftsToday: { getComponent: comingScreen },
  RecentEvents: { getComponent: comingScreen },
  EventsList: { getComponent: comingScreen },
};

export const schedulingTools: Routes<SchedulingTools> = {
  Scheduling: { getComponent: comingScreen },
  SchedulingCalendar: { getComponent: comingScreen },
  QuickCreateEvent: { getComponent: comingScreen },
  CreateEventSimple: { getComponent: comingScreen },
};
