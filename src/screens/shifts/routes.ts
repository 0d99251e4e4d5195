import type { Shift } from '@/api/shifts/shift';
import { modal } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { EarlyCheckInReasonScreen } from './checks/EarlyCheckInReasonScreen';
import { ManualClockInScreen } from './checks/ManualClockInScreen';
import { MissedCheckOutScreen } from './checks/MissedCheckOutScreen';
import { OffScheduleReasonScreen } from './checks/OffScheduleReasonScreen';
import { ShiftStillOnPromptScreen } from './checks/ShiftStillOnPromptScreen';
import { ShiftWrapUpScreen } from './checks/ShiftWrapUpScreen';
import { EventPageRedirect } from './EventPageRedirect';
import { EventPageScreen } from './event/EventPageScreen';
import { ShiftRolloverConfirmScreen } from './rollover/ShiftRolloverConfirmScreen';
import { ShiftRolloverRejectReasonScreen } from './rollover/ShiftRolloverRejectReasonScreen';
import { ShiftTeamScreen } from './ShiftTeamScreen';

export type ShiftRoutes = {
  /** Shows a provider's shift, or without one the event alone. */
  EventPage: {
    shiftId?: string;
    /** The shift to show until it is loaded, if the screen before has it. */
    shift?: Shift;
    /** Starts the check-out by itself, once the provider has no open charts. */
    autoCheckout?: boolean;
    eventBubbleId?: string;
    eventName?: string;
  };
  ShiftDetail: { shiftId: string; autoCheckout?: boolean };
  EventDashboard: { shiftId: string; shift?: Shift };
  ShiftTeam: { shiftId: string; eventId?: string; eventName?: string };
  EarlyCheckInReason: {
    shiftId: string;
    minutesUntilStart: number;
    lat: number;
    lng: number;
    accuracy?: number;
  };
  OffScheduleReason: {
    kind: 'late_check_in' | 'late_check_out' | 'early_check_out';
    shiftId: string;
    /** Late or early, never negative. */
    minutesOffSchedule: number;
    lat?: number;
    lng?: number;
    accuracy?: number;
    /** Only for a check-out. */
    timesheetId?: string;
  };
  ShiftWrapUp: {
    shiftId: string;
    eventId?: string;
    /** Whether the provider is checking out. This is also true if the server has ended the shift meanwhile. */
    isLeaving?: boolean;
  };
  ManualClockIn: {
    shiftId: string;
    providerId: string;
    providerName?: string | null;
    eventName?: string | null;
    timeZone?: string | null;
    scheduledStart?: string | null;
  };
  MissedCheckOut: {
    timesheetId: string;
    scheduledEnd: string;
    /** The scheduled start, where no check-in is known. */
    checkInTime: string;
    eventTimeZone?: string | null;
  };
  ShiftStillOnPrompt: { shiftId: string; eventName?: string; scheduledEnd?: string };
  ShiftRolloverConfirm: {
    rolloverId: string;
    prevShiftId: string;
    nextShiftId: string;
    prevEnd?: string;
    nextStart?: string;
    venueName?: string;
  };
  ShiftRolloverRejectReason: {
    rolloverId: string;
    /** The recorded end of the previous shift. */
    prevEnd?: string;
    timeZone?: string | null;
  };
};

export const shiftRoutes: Routes<ShiftRoutes> = {
  EventPage: {
    getComponent: () => EventPageScreen,
    getId: ({ params }) => params.shiftId ?? params.eventBubbleId,
  },
  ShiftDetail: { getComponent: () => EventPageRedirect },
  EventDashboard: { getComponent: () => EventPageRedirect },
  ShiftTeam: { getComponent: () => ShiftTeamScreen },
  EarlyCheckInReason: { getComponent: () => EarlyCheckInReasonScreen, options: modal },
  OffScheduleReason: { getComponent: () => OffScheduleReasonScreen, options: modal },
  ShiftWrapUp: { getComponent: () => ShiftWrapUpScreen },
  ManualClockIn: { getComponent: () => ManualClockInScreen },
  MissedCheckOut: { getComponent: () => MissedCheckOutScreen },
  ShiftStillOnPrompt: { getComponent: () => ShiftStillOnPromptScreen, options: modal },
  ShiftRolloverConfirm: {
    getComponent: () => ShiftRolloverConfirmScreen,
    options: { ...modal, gestureEnabled: false },
  },
  ShiftRolloverRejectReason: { getComponent: () => ShiftRolloverRejectReasonScreen, options: modal },
};
