import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { enterOffTime } from './offTime';
import { outcomeOf } from './outcome';

/** What a provider does with their own hours. */

/** Takes the timesheet out of the review queue. */
export async function withdrawOwnTimesheet(timesheetId: string): Promise<void> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient().rpc('timesheet_withdraw_own', { p_timesheet_id: timesheetId }).throwOnError(),
  );
  outcomeOf(data, 'Withdraw failed');
  changed('timesheets');
}

/** Sends a rejected timesheet to review again, with a note to the reviewer, which may be empty. */
export async function resubmitTimesheet(timesheetId: string, response: string): Promise<void> {
  await getDataClient().rpc('timesheet_resubmit', { ts_id: timesheetId, response }).throwOnError();
  changed('timesheets');
}

export async function editTimesheetTimes(timesheetId: string, start: Date, end: Date): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('timesheet_edit_times', {
        ts_id: timesheetId,
        new_start: start.toISOString(),
        new_end: end.toISOString(),
      })
      .throwOnError(),
  );
  changed('timesheets');
}

/** For running office work, use `updateAdminTimesheet`. */
export async function updateShiftNotes(timesheetId: string, notes: string): Promise<void> {
  await getDataClient()
    .rpc('timesheet_update_notes', { ts_id: timesheetId, new_notes: notes })
    .throwOnError();
  changed('timesheets');
}

/** Sets the end of hours that no shift's schedule bounds. */
export async function logMissedCheckout(timesheetId: string, end: Date): Promise<void> {
  await enterOffTime(timesheetId, end, '');
}
