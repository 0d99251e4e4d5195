import type { LocationFix } from '@/services/location/requiredLocation';
import { isUnanswered, sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { sendNull } from './outcome';
import { fetchTimesheetById } from './queries';

/** The provider works on past the shift's end: the next reminder counts from now. */
export async function extendShift(
  shiftId: string,
  { latitude, longitude, accuracy }: LocationFix,
): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('shift_extend_tx', {
        p_shift_bubble_id: shiftId,
        p_lat: latitude,
        p_lng: longitude,
        p_location_accuracy_m: sendNull(accuracy),
        p_location_source: 'device_gps',
      })
      .throwOnError(),
  );
}

/** Ends a shift at the time when the provider says that they finished, and its hours with it. */
export async function checkOutWithBackdatedTime(shiftId: string, clockOut: Date): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('shift_nudge_close', { p_shift_bubble_id: shiftId, p_clock_out_time: clockOut.toISOString() })
      .throwOnError(),
  );
  await enterOffTime(await resolveShiftTimesheet(shiftId), clockOut, 'Checked out via shift reminder');
}

/** The id of the shift's timesheet, which is made if there is none. */
export async function resolveShiftTimesheet(shiftId: string): Promise<string> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient().rpc('resolve_or_create_shift_timesheet', { p_shift_bubble_id: shiftId }).throwOnError(),
  );
  if (typeof data !== 'string') throw new Error('resolve_or_create_shift_timesheet returned no id');
  return data;
}

/** Whether somebody still has to tell when they finished. True also if the server can't be asked. */
export async function awaitsOffTime(shiftId: string): Promise<boolean> {
  try {
    const entry = await fetchTimesheetById(await resolveShiftTimesheet(shiftId));
    return entry?.timeEnd === null;
  } catch (failure) {
    return isUnanswered(failure);
  }
}

/** Whether a reviewer had begun the shift's hours before the check-in: then they go on when the check-in is undone. */
export async function runsOnWithoutShift(shiftId: string): Promise<boolean> {
  const { data } = await getDataClient()
    .from('timesheets')
    .select('begun_without_shift_at')
    .eq('id', await resolveShiftTimesheet(shiftId))
    .single()
    .throwOnError();
  return data.begun_without_shift_at !== null;
}

export async function enterOffTime(timesheetId: string, offTime: Date, explanation: string): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('timesheet_enter_off_time', { ts_id: timesheetId, off_time: offTime.toISOString(), explanation })
      .throwOnError(),
  );
  changed('timesheets');
}
