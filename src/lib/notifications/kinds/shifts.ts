import { kinds, type Opening } from './kind';

const openEvent = ({ shiftId }: { shiftId?: string }): Opening =>
  shiftId ? { screen: 'EventPage', params: { shiftId } } : { screen: 'ShiftsTab' };

const shift = {
  category: 'shift',
  icon: 'calendar',
  tier: 'muted',
  fields: ['shiftId'],
  choice: null,
  open: openEvent,
} as const;

// A lost bid opens the provider's own bids: the shift belongs to somebody else by then, or to nobody.
const lostBid = {
  ...shift,
  open: { screen: 'ShiftsTab', params: { initialCategory: 'my_responses' } },
} as const;

const timesheet = {
  ...shift,
  fields: ['entryId', 'shiftId'],
  open: ({ entryId, shiftId }: { entryId?: string; shiftId?: string }): Opening =>
    entryId ? { screen: 'TimesheetDetail', params: { entryId } } : openEvent({ shiftId }),
} as const;

export const shiftKinds = kinds({
  shift,
  shift_digest: {
    ...shift,
    open: { screen: 'ShiftsTab', params: { initialCategory: 'open_shifts' } },
  },
  shift_assigned: { ...shift, choice: 'assigned' },
  shift_changed: shift,
  shift_cancelled: shift,
  shift_removed: shift,
  shift_covered: shift,
  shift_request_rejected: shift,
  // Tells schedulers that a provider can't come to their shift any more, or can again.
  shift_provider_left: {
    ...shift,
    open: ({ shiftId }) =>
      shiftId ? { screen: 'AdminShiftDetail', params: { shiftId } } : { screen: 'PendingApprovals' },
  },
  iv_provider_changed: {
    ...shift,
    fields: ['appointmentId'],
    // Only people who may see the appointment get its id. For schedulers without that right there is nothing to open.
    open: ({ appointmentId }) =>
      appointmentId ? { screen: 'HVIVAppointmentDetail', params: { appointmentId } } : 'stay',
  },
  bid_declined: { ...lostBid, choice: 'declined' },
  bid_not_selected: { ...lostBid, choice: 'not_selected' },
  bid_rescheduled: {
    ...shift,
    choice: 'rescheduled',
    // The dashboard asks providers if the shift's new time still works for them.
    open: { screen: 'DashboardTab' },
  },
  shift_rollover: {
    ...shift,
    fields: ['rolloverId', 'prevShiftId', 'nextShiftId', 'prevEnd', 'nextStart', 'venueName'],
    open({ rolloverId, prevShiftId = '', nextShiftId, prevEnd, nextStart, venueName }) {
      if (!rolloverId || !nextShiftId) return { screen: 'ShiftsTab' };
      const offer = { rolloverId, prevShiftId, nextShiftId, prevEnd, nextStart, venueName };
      return { screen: 'ShiftRolloverConfirm', params: offer };
    },
  },
  shift_rollover_auto_closed: { ...shift, open: 'stay' },
  'shift/shift_request': {
    ...shift,
    fields: ['shiftId', 'requesterId', 'requestType'],
    open: { screen: 'PendingApprovals' },
  },
  'shift/shift_request_approved': shift,
  'shift/shift_arrival_reminder': shift,
  'shift/shift_nudge': {
    ...shift,
    fields: ['shiftId', 'eventName', 'scheduledEnd'],
    open({ shiftId, eventName, scheduledEnd }, from) {
      // After a tap on a push, the app itself asks over every screen whether the shift goes on.
      if (!shiftId || from === 'push') return openEvent({ shiftId });
      return { screen: 'ShiftStillOnPrompt', params: { shiftId, eventName, scheduledEnd } };
    },
  },
  'shift/shift_auto_closed': { ...shift, open: { screen: 'MyTimesheets' } },
  'shift/timesheet_rejected': timesheet,
  'shift/timesheet_updated': timesheet,
});
