import type { LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import type { Read } from '@/services/data/reads';

import { getTimesheetSummaries, type ShiftTimesheetSummary } from '../timesheets/summary';
import { isOn } from './activeShift';
import { getUserShifts } from './queries';
import type { Shift } from './shift';

export interface PastShift extends Shift {
  timesheetData?: ShiftTimesheetSummary;
}

/** The provider's past shifts, the latest first, with what became of the hours. */
export const pastShifts = (userId: LegacyUserId): Read<PastShift[]> => ({
  name: ['shifts', userId, 'past'],
  load: () => getPastShifts(userId),
  follows: [{ table: 'shifts', filter: `provider=eq.${userId}` }],
  isToldInPart: true,
  isKept: true,
});

async function getPastShifts(userId: LegacyUserId): Promise<PastShift[]> {
  const over = await getUserShifts(userId, 'past');
  const shifts = over.filter((shift) => isOn(shift) || shift.clockInTime);
  const ids = shifts.flatMap(({ timesheetId }) => timesheetId ?? []);
  const summaries = await getTimesheetSummaries(ids).catch((error) => {
    console.warn('[Timesheets] Past shifts without their hours:', messageOf(error));
    return new Map<string, ShiftTimesheetSummary>();
  });
  return shifts.map((shift) => ({ ...shift, timesheetData: summaries.get(shift.timesheetId ?? '') }));
}
