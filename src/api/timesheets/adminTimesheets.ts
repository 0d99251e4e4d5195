import type { AccountId } from '@/lib/ids';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import type { LocationFix } from '@/services/location/requiredLocation';
import { getDataClient, getOwnClient } from '@/services/supabaseData';

import { mapRow, selectTimesheets, type Timesheet } from './timesheet';

/** The office work that the signed-in person does right now, also while they look on as somebody else. */
export type AdminTimesheet = Timesheet;

const ALREADY_RUNNING = '23505';

export interface AdminStart {
  contractorAuthId: AccountId;
  /** The category's label. */
  category: string;
  location: LocationFix | null;
  /** An event's legacy id. */
  linkedEvent: string | null;
}

export async function getActiveAdminTimesheet(contractorAuthId: AccountId): Promise<AdminTimesheet | null> {
  const { data } = await selectTimesheets(getOwnClient())
    .eq('contractor', contractorAuthId)
    .eq('type', 'admin')
    .is('time_end', null)
    .eq('status', 'In Progress')
    .order('time_start', { ascending: false })
    .limit(1)
    .throwOnError();
  return data[0] ? mapRow(data[0]) : null;
}

/** If office work is already running, it stays as it is, and its id is returned. */
export const startAdminTimesheet = (start: AdminStart): Promise<string> =>
  sendAgainIfLost(() => startOrFind(start));

async function startOrFind(start: AdminStart): Promise<string> {
  const { contractorAuthId, category, location, linkedEvent } = start;
  const running = await getActiveAdminTimesheet(contractorAuthId);
  if (running) return running.id;
  const now = new Date().toISOString();
  const { data, error } = await getOwnClient()
    .from('timesheets')
    .insert({
      type: 'admin',
      category,
      task: category,
      status: 'In Progress',
      contractor: contractorAuthId,
      // The server puts its own time here.
      time_start: now,
      timesheet_date: now,
      check_in_lat: location?.latitude ?? null,
      check_in_long: location?.longitude ?? null,
      linked_event: linkedEvent,
    })
    .select('id')
    .single();
  if (!error) {
    changed('timesheets');
    return data.id;
  }
  const startedElsewhere =
    error.code === ALREADY_RUNNING ? await getActiveAdminTimesheet(contractorAuthId) : null;
  if (!startedElsewhere) throw error;
  return startedElsewhere.id;
}

/** Returns when the office work ended. If a reviewer has ended or discarded it meanwhile, it stays as it is. */
export async function endAdminTimesheet(
  timesheetId: string,
  location: LocationFix | null,
): Promise<string | null | undefined> {
  const { data: ended } = await sendAgainIfLost(() =>
    getOwnClient()
      .from('timesheets')
      .update({
        time_end: new Date().toISOString(),
        status: 'Submitted',
        check_out_lat: location?.latitude ?? null,
        check_out_long: location?.longitude ?? null,
      })
      .eq('id', timesheetId)
      .neq('status', 'Discarded')
      .select('time_end')
      .throwOnError(),
  );
  if (ended.length === 0 && !(await isDiscarded(timesheetId))) {
    throw new Error('This timesheet can’t be ended from here.');
  }
  changed('timesheets');
  return ended[0]?.time_end;
}

async function isDiscarded(timesheetId: string): Promise<boolean> {
  const { data } = await getOwnClient()
    .from('timesheets')
    .select('status')
    .eq('id', timesheetId)
    .maybeSingle()
    .throwOnError();
  return data?.status === 'Discarded';
}

export interface AdminUpdate {
  /** The category's label. */
  category?: string;
  notes?: string;
}

/** Also changes the notes of calls. */
export async function updateAdminTimesheet(
  timesheetId: string,
  { category, notes }: AdminUpdate,
): Promise<void> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient()
      .from('timesheets')
      .update({
        edited_by_user: true,
        ...(category !== undefined && { category, task: category }),
        ...(notes !== undefined && { notes }),
      })
      .eq('id', timesheetId)
      .select('id')
      .throwOnError(),
  );
  if (data.length === 0) throw new Error('This timesheet can no longer be changed.');
  changed('timesheets');
}
