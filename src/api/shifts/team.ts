import type { LegacyUserId } from '@/lib/ids';
import { pictureAddress } from '@/lib/pictureAddress';
import { CROWD_PAUSE_MS, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** Somebody who works at the event while the shift runs. */
export interface ShiftTeamMember {
  id: LegacyUserId;
  /** Somebody without a name has an empty full, first and last name. */
  fullName: string;
  firstName: string;
  lastName: string;
  photo: string | null;
  role: string | null;
  shiftType: string | null;
  /** When they are scheduled. */
  startDate: string | null;
  endDate: string | null;
  checkInStatus: 'not_checked_in' | 'checked_in' | 'checked_out';
}

/** Kept on the phone, which may have no network at the event. */
export const shiftTeam = (shiftId: string, eventId: string | undefined): Read<ShiftTeamMember[]> => ({
  name: ['shifts', 'team', shiftId],
  load: () => getShiftTeam(shiftId),
  follows: eventId
    ? [{ table: 'shifts', filter: `event=eq.${eventId}` }, { table: 'shift_withdrawals' }]
    : [],
  pauseMs: CROWD_PAUSE_MS,
  isKept: true,
});

async function getShiftTeam(shiftId: string): Promise<ShiftTeamMember[]> {
  const { data } = await getDataClient()
    .rpc('shift_team_for_shift', { p_shift_bubble_id: shiftId })
    .throwOnError();
  const members = new Map<string, ShiftTeamMember>();
  for (const row of data) {
    const id = row.provider_bubble_id;
    if (!id || members.has(id)) continue;
    const fullName = row.full_name?.trim() ?? '';
    const [firstName = '', ...rest] = fullName.split(/\s+/);
    members.set(id, {
      id,
      fullName,
      firstName,
      lastName: rest.at(-1) ?? '',
      photo: pictureAddress(row.avatar_url) ?? null,
      role: row.role || null,
      shiftType: row.shift_type || null,
      startDate: row.shift_start_date,
      endDate: row.shift_end_date,
      checkInStatus: row.clock_out ? 'checked_out' : row.clock_in ? 'checked_in' : 'not_checked_in',
    });
  }
  return [...members.values()];
}
