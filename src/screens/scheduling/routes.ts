/*
 * Declares the scheduling screens in two groups, each made of a type with the params and a table
 * with the components. A screen has to be in both under the same name: the type describes what
 * callers pass and what the screen receives, as in the wizard's ScreenProps<SchedulingRoutes,
 * 'CreateEvent'>, and the table says what is drawn.
 */
import { modal } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { AssignmentPickerScreen } from './assignment/AssignmentPickerScreen';
import { OpenShiftsScreen } from './lists/OpenShiftsScreen';
import { SchedulingScreen } from './lists/SchedulingScreen';
import { UnpublishedShiftsScreen } from './lists/UnpublishedShiftsScreen';
import { AdminShiftDetailScreen } from './detail/AdminShiftDetailScreen';
import { DeclineBidderScreen } from './detail/DeclineBidderScreen';
import { CreateShiftScreen } from './forms/CreateShiftScreen';
import { EditShiftScreen } from './forms/EditShiftScreen';
import { CreateEventScreen } from './events/CreateEventScreen';
import { QuickCreateEventScreen } from './events/QuickCreateEventScreen';
import { ShiftTypePickerScreen } from './ShiftTypePickerScreen';
import { CreateEventWizard } from './wizard/CreateEventWizard';

import { BlockReasonScreen } from './calendar/BlockReasonScreen';
import { SchedulingSearchScreen } from './lists/SchedulingSearchScreen';
import { PendingApprovalsScreen } from './approvals/PendingApprovalsScreen';
import { ActiveShiftsTodayScreen } from './board/ActiveShiftsTodayScreen';
import { RecentEventsScreen } from './lists/RecentEventsScreen';
import { EventsListScreen } from './lists/EventsListScreen';
import { SchedulingCalendarScreen } from './calendar/SchedulingCalendarScreen';
/**
 * Best kept a type alias: React Navigation's param lists need an implicit index signature, which
 * an interface doesn't have.
 */
export type SchedulingRoutes = {
  /**
   * One user and a list of shifts. The name, role and picture are optional, so the screen has to
   * manage without them.
   */
  DeclineBidder: {
    poolShiftBubbleIds: string[];
    userBubbleId: string;
    userName?: string;
    primaryRole?: string;
    avatarUrl?: string;
  };
  EditShift: {
    /**
     * The one param that a caller must give. The others may each be missing, so the screen can't
     * count on them.
     */
    shiftId: string;
    /** What the screen before knows of the shift. */
    eventName?: string;
    shiftType?: string;
    status?: string;
    startDate?: string;
    endDate?: string;
    providerId?: string;
    providerName?: string;
  };
  /**
   * Undefined is allowed for callers such as the "Add Shift" button of ShiftListScreen, which has
   * no event to suggest.
   */
  CreateShift:
    | {
        preselectedEventId?: string;
        preselectedEventName?: string;
        /** A day of the event, such as "2026-07-04". */
        defaultDate?: string;
      }
    | undefined;
  /**
   * Opens CreateEventWizard, whereas CreateEventSimple, among the tools below, opens
   * CreateEventScreen.
   */
  CreateEvent: undefined;
  AssignmentPicker: {
    /**
     * Required, since one picker screen serves all three kinds.
     */
    mode: 'facility' | 'unit' | 'operations';
    eventId: string;
    fieldKey: string;
    selectedId?: string;
  };
  /**
   * ListedShift passes the id and the provider's name but no photo. The id is also what getId
   * below reads, so it can't be optional.
   */
  AdminShiftDetail: { shiftId: string; providerName?: string; providerPhotoUrl?: string };
  UnpublishedShifts: undefined;
  ShiftTypePicker: { currentType: string; fieldKey: string };
  BlockReason: { date: string; initialReason: string };
  SchedulingSearch: undefined;
  PendingApprovals: undefined;
  OpenShifts: undefined;
  ActiveShiftsToday: undefined;
  RecentEvents: undefined;
  /**
   * A caller may give a filter, a title, both or no params at all.
   */
  EventsList: { filter?: 'all' | 'today' | 'upcoming'; title?: string } | undefined;
};

/** Screens in the tab "Resources". */
export type SchedulingTools = {
  Scheduling: undefined;
  SchedulingCalendar: undefined;
  QuickCreateEvent: undefined;
  CreateEventSimple: undefined;
};

/**
 * Each component is wrapped in a function, so its import is read only when the function is called,
 * which also works if modules import each other in a circle. AdminShiftDetail has getId so that
 * React Navigation tells its pages apart by shift: going from one shift's page to another's adds a
 * page instead of giving the present one new params.
 */
export const schedulingRoutes: Routes<SchedulingRoutes> = {
  DeclineBidder: { getComponent: () => DeclineBidderScreen, options: modal },
  EditShift: { getComponent: () => EditShiftScreen },
  CreateShift: { getComponent: () => CreateShiftScreen },
  CreateEvent: { getComponent: () => CreateEventWizard },
  AssignmentPicker: { getComponent: () => AssignmentPickerScreen },
  AdminShiftDetail: { getComponent: () => AdminShiftDetailScreen, getId: ({ params }) => params.shiftId },
  UnpublishedShifts: { getComponent: () => UnpublishedShiftsScreen },
  ShiftTypePicker: { getComponent: () => ShiftTypePickerScreen },
  BlockReason: { getComponent: () => BlockReasonScreen },
  SchedulingSearch: { getComponent: () => SchedulingSearchScreen },
  PendingApprovals: { getComponent: () => PendingApprovalsScreen },
  OpenShifts: { getComponent: () => OpenShiftsScreen },
  ActiveShiftsToday: { getComponent: () => ActiveShiftsTodayScreen },
  RecentEvents: { getComponent: () => RecentEventsScreen },
  EventsList: { getComponent: () => EventsListScreen },
};

/**
 * None of these screens takes params, so they can be opened by name alone. A new one needs an
 * entry in SchedulingTools as well.
 */
export const schedulingTools: Routes<SchedulingTools> = {
  Scheduling: { getComponent: () => SchedulingScreen },
  SchedulingCalendar: { getComponent: () => SchedulingCalendarScreen },
  QuickCreateEvent: { getComponent: () => QuickCreateEventScreen },
  CreateEventSimple: { getComponent: () => CreateEventScreen },
};
