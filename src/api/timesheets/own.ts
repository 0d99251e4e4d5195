import { sendAgainIfLost } from '@/services/data/lostAnswer';
import { changed } from '@/services/data/reads';
import { drafts } from '@/services/drafts';
import { getDataClient } from '@/services/supabaseData';

import { enterOffTime } from './offTime';
import { outcomeOf } from './outcome';

/** What a provider does with their own hours. */

/** Takes it out of the review queue. */
export async function withdrawOwnTimesheet(timesheetId: string): Promise<void> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient().rpc('timesheet_withdraw_own', { p_timesheet_id: timesheetId }).throwOnError(),
  );
  outcomeOf(data, 'Withdraw failed');
  changed('timesheets');
}

/** After a rejection, with a note to the reviewer, which may be empty. */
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

/** Of any hours. `updateAdminTimesheet` does it for the office work that runs. */
export async function updateShiftNotes(timesheetId: string, notes: string): Promise<void> {
  await getDataClient()
    .rpc('timesheet_update_notes', { ts_id: timesheetId, new_notes: notes })
    .throwOnError();
  changed('timesheets');
}

/** Under this key the phone keeps notes that couldn't be saved yet. */
export const notesDraftOf = (timesheetId: string) => `notes of ${timesheetId}`;

/** Before hours are handed in: their reviewer would read the notes as they were. */
export async function mustHaveSavedNotes(timesheetId: string): Promise<void> {
  if (await drafts.read(notesDraftOf(timesheetId))) {
    throw new Error('What you wrote last in the notes may not have arrived. Open them first.');
  }
}

/** The end of hours that no shift's schedule bounds. */
export async function logMissedCheckout(timesheetId: string, end: Date): Promise<void> {
  await mustHaveSavedNotes(timesheetId);
  await enterOffTime(timesheetId, end, '');
}
