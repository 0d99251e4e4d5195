import type { Shift } from '../../api/shifts/shift';
import { comingScreen } from '../../components/comingScreen';
import { modal } from '../../lib/presentations';
import type { Routes } from '../../lib/routes';

export type ShiftRoutes = {
  /** Shows a provider's shift, or without one the event alone. */
  EventPage: {
    shiftId?: string;
    /** Shown at once, where the opener has it. */
    shift?: Shift;
    /** Starts the check-out as soon as the shift is loaded. */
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
    /** For a check-out. */
    timesheetId?: string;
  };
  ShiftWrapUp: { shiftId: string; eventId?: string };
  ManualClockIn: {
    shiftId: string;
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
  ShiftRolloverRejectReason: { rolloverId: string };
};

const eventPageRedirect = () => require('./EventPageRedirect').EventPageRedirect;

export const shiftRoutes: Routes<ShiftRoutes> = {
  EventPage: {
    getComponent: comingScreen,
    getId: ({ params }) => params.shiftId ?? params.eventBubbleId,
  },
  ShiftDetail: { getComponent: eventPageRedirect },
  EventDashboard: { getComponent: eventPageRedirect },
  ShiftTeam: { getComponent: comingScreen },
  EarlyCheckInReason: { getComponent: comingScreen, options: modal },
  OffScheduleReason: { getComponent: comingScreen, options: modal },
  ShiftWrapUp: { getComponent: comingScreen },
  ManualClockIn: { getComponent: comingScreen },
  MissedCheckOut: { getComponent: comingScreen },
  ShiftStillOnPrompt: { getComponent: comingScreen, options: modal },
  ShiftRolloverConfirm: { getComponent: comingScreen, options: { ...modal, gestureEnabled: false } },
  ShiftRolloverRejectReason: { getComponent: comingScreen, options: modal },
};
