import type { Read } from '@/services/data/reads';

import type { AuthUser } from '../session/authUser';
import {
  fetchEventTz,
  fetchLinkableShiftsForContractor,
  fetchProviderWeeklyChart,
  fetchTimesheetById,
  fetchTimesheetHistory,
  fetchTimesheetsForWeek,
  type LinkableShift,
  type TimesheetHistoryEntry,
  type TimesheetWithProvider,
  type WeekdayCount,
} from './queries';
import { getWeekEnd, getWeekStart, type Timesheet } from './timesheet';

export type Person = Pick<AuthUser, 'userId' | 'chatUserId'>;

/** The week of somebody's own hours that begins on this Monday. */
export const ownWeek = (user: Person, weekStart: Date): Read<Timesheet[]> => ({
  name: ['timesheets', user.userId, 'week', weekStart.toISOString()],
  load: () => fetchTimesheetsForWeek(idsOf(user), weekStart, getWeekEnd(weekStart)),
  follows: idsOf(user).map((id) => ({ table: 'timesheets', filter: `contractor=eq.${id}` })),
  isKept: true,
});

/** Null if there is no such timesheet. */
export const timesheet = (id: string): Read<TimesheetWithProvider | null> => ({
  name: ['timesheets', 'entry', id],
  load: () => fetchTimesheetById(id),
  follows: [{ table: 'timesheets', filter: `id=eq.${id}` }],
});

/** The name continues that of the timesheet's read, so that the history loads again with the timesheet. */
export const timesheetHistory = (id: string): Read<TimesheetHistoryEntry[]> => ({
  name: ['timesheets', 'entry', id, 'history'],
  load: () => fetchTimesheetHistory(id),
});

/** How often a provider worked on each day of the week of this moment. */
export const weeklyChart = (
  contractorId: string,
  moment: string,
  otherId?: string | null,
): Read<WeekdayCount[]> => {
  const weekStart = getWeekStart(moment || new Date());
  return {
    name: ['timesheets', 'chart', contractorId, weekStart.toISOString()],
    load: () => fetchProviderWeeklyChart(contractorId, weekStart, getWeekEnd(weekStart), otherId),
  };
};

/** Takes the id of the provider's `users` row. */
export const linkableShifts = (userRowId: string): Read<LinkableShift[]> => ({
  name: ['timesheets', 'linkable', userRowId],
  load: () => fetchLinkableShiftsForContractor(userRowId),
});

/** Takes the event's legacy id. */
export const zoneOfEvent = (eventId: string): Read<string | null> => ({
  name: ['events', eventId, 'zone'],
  load: () => fetchEventTz(eventId),
});

export function idsOf({ userId, chatUserId }: Person): string[] {
  return [...new Set([chatUserId, userId])].filter((id) => typeof id === 'string' && id !== '') as string[];
}

/** Hours may name their owner by either id. */
export function isOwn({ contractor }: Pick<Timesheet, 'contractor'>, user: Person): boolean {
  return contractor !== undefined && idsOf(user).includes(contractor);
}
