import { coming } from '../../components/screen/coming';
import type { Routes } from '../../lib/navigation/routes';

import { TimesheetReviewScreen } from './review/TimesheetReviewScreen';

export type TimesheetRoutes = {
  MyTimesheets: undefined;
  TimesheetReview: undefined;
  TimesheetDetail: {
    entryId: string;
    /** The review queue, to go from one entry to the next, and where in it this one stands. */
    entryIds?: string[];
    queueIndex?: number;
  };
  TimesheetReviewerEdit: { entryId: string };
  CreateTimesheet: undefined;
  LinkShiftPicker: { contractorUserId: string; fieldKey: string };
  MissedTimesheet: undefined;
  ResubmitNote: { entryId: string; rejectionReason: string | null };
  AdminNotes: {
    entryId: string;
    currentNotes: string | null;
    category: string | null;
    /** Without it the entry is the running administrative timesheet. */
    entryType?: 'shift';
  };
};

export const timesheetRoutes: Routes<TimesheetRoutes> = {
  MyTimesheets: { getComponent: coming },
  TimesheetReview: { getComponent: () => TimesheetReviewScreen },
  TimesheetDetail: { getComponent: coming },
  TimesheetReviewerEdit: { getComponent: coming },
  CreateTimesheet: { getComponent: coming },
  LinkShiftPicker: { getComponent: coming },
  MissedTimesheet: { getComponent: coming },
  ResubmitNote: { getComponent: coming },
  AdminNotes: { getComponent: coming },
};
