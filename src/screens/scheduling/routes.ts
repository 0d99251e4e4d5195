import { coming } from '../../components/screen/coming';
import { modal } from '../../lib/navigation/presentations';
import type { Routes } from '../../lib/navigation/routes';

import { ShiftTypePickerScreen } from './ShiftTypePickerScreen';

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
  DeclineBidder: { getComponent: coming, options: modal },
  EditShift: { getComponent: coming },
  CreateShift: { getComponent: coming },
  CreateEvent: { getComponent: coming },
  AssignmentPicker: { getComponent: coming },
  AdminShiftDetail: { getComponent: coming },
  UnpublishedShifts: { getComponent: coming },
  ShiftTypePicker: { getComponent: () => ShiftTypePickerScreen },
  BlockReason: { getComponent: coming },
  SchedulingSearch: { getComponent: coming },
  PendingApprovals: { getComponent: coming },
  OpenShifts: { getComponent: coming },
  ActiveShiftsToday: { getComponent: coming },
  RecentEvents: { getComponent: coming },
  EventsList: { getComponent: coming },
};

export const schedulingTools: Routes<SchedulingTools> = {
  Scheduling: { getComponent: coming },
  SchedulingCalendar: { getComponent: coming },
  QuickCreateEvent: { getComponent: coming },
  CreateEventSimple: { getComponent: coming },
};
