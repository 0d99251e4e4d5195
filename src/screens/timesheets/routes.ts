import type { Routes } from '@/lib/navigation/routes';

import { AdminNotesScreen } from './own/AdminNotesScreen';
import { MissedTimesheetScreen } from './own/MissedTimesheetScreen';
import { MyTimesheetsScreen } from './own/MyTimesheetsScreen';
import { ResubmitNoteScreen } from './own/ResubmitNoteScreen';
import { TimesheetDetailScreen } from './own/TimesheetDetailScreen';
import { CreateTimesheetScreen } from './review/CreateTimesheetScreen';
import { LinkShiftPickerScreen } from './review/LinkShiftPickerScreen';
import { TimesheetReviewerEditScreen } from './review/TimesheetReviewerEditScreen';
import { TimesheetReviewScreen } from './review/TimesheetReviewScreen';

export type TimesheetRoutes = {
  MyTimesheets: undefined;
  TimesheetReview: undefined;
  TimesheetDetail: {
    entryId: string;
    /** The review queue and the place of this timesheet in it, to go on to the next one. */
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
    /** Without it the notes are those of the running administrative timesheet, opened from its sheet. */
    entryType?: 'shift';
  };
};

export const timesheetRoutes: Routes<TimesheetRoutes> = {
  MyTimesheets: { getComponent: () => MyTimesheetsScreen },
  TimesheetReview: { getComponent: () => TimesheetReviewScreen },
  TimesheetDetail: { getComponent: () => TimesheetDetailScreen, getId: ({ params }) => params.entryId },
  TimesheetReviewerEdit: { getComponent: () => TimesheetReviewerEditScreen },
  CreateTimesheet: { getComponent: () => CreateTimesheetScreen },
  LinkShiftPicker: { getComponent: () => LinkShiftPickerScreen },
  MissedTimesheet: { getComponent: () => MissedTimesheetScreen },
  ResubmitNote: { getComponent: () => ResubmitNoteScreen },
  AdminNotes: { getComponent: () => AdminNotesScreen, getId: ({ params }) => params.entryId },
};
