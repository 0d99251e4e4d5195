import type { QueryData } from '@supabase/supabase-js';

import { dateKeyInTz } from '@/lib/time/time24';
import { getDataClient } from '@/services/supabaseData';

import { parseDurationString } from './duration';

export { getWeekEnd, getWeekStart } from '@/lib/time/week';

export type TimesheetType = 'shift' | 'admin' | 'call';

/** One entry of somebody's worked time. */
export interface Timesheet {
  id: string;
  bubbleId?: string;
  type: TimesheetType;
  task: string;
  status: string;
  /** Empty when the row has none. */
  timeStart: string;
  /** Null while it runs, and when a check-out was missed. */
  timeEnd: string | null;
  actualTimeStart: string | null;
  actualTimeEnd: string | null;
  /** Places the entry in a day and a week. */
  timesheetDate: string | null;
  durationSeconds: number;
  totalTimeWorked?: string;
  notes?: string;
  /** Whose hours they are: an account's id or a legacy id. */
  contractor?: string;
  category: string | null;
  sourceShiftId: string | null;
  linkedEventId: string | null;
  scheduledStart: string | null;
  scheduledEnd: string | null;
  eventName: string | null;
  venueName: string | null;
  eventTimeZone: string | null;
  /** Who called, for a call's timesheet that was read alone. */
  callerName: string | null;
  callerPhone: string | null;
  checkInLat: number | null;
  checkInLng: number | null;
  checkOutLat: number | null;
  checkOutLng: number | null;
  editedByUser: boolean;
  /** Such as `missed`, `late_check_in` and `auto_closed_stuck`. */
  flags: string[];
  /** What its reviewer is to ask before they approve. */
  questions: string[];
  /** The provider's home division, in the review queue only. */
  contractorDivision: string | null;
}

export interface TimesheetDayGroup {
  /** YYYY-MM-DD on the device's calendar. */
  dateKey: string;
  displayDate: Date;
  totalSeconds: number;
  entries: Timesheet[];
}

export const selectTimesheets = (client = getDataClient()) =>
  client.from('timesheets').select(
    `id, bubble_id, task, status, type, category, time_start, time_end, actual_time_start, actual_time_end,
      timesheet_date, time_interval, total_time_worked, notes, contractor, source_shift, linked_event, check_in_lat,
      check_in_long, check_out_lat, check_out_long, edited_by_user, flags`,
  );

export type TimesheetRow = QueryData<ReturnType<typeof selectTimesheets>>[number];

/** Rows from the live connection also hold the questions. For others, `addQuestions` reads them. */
export function mapRow(row: TimesheetRow & { questions?: string[] }): Timesheet {
  const type = detectType(row);
  return {
    id: row.id,
    bubbleId: row.bubble_id ?? undefined,
    type,
    task: row.task || defaultTask(type, row.category),
    status: row.status || 'Pending',
    timeStart: row.time_start ?? '',
    timeEnd: row.time_end,
    actualTimeStart: row.actual_time_start,
    actualTimeEnd: row.actual_time_end,
    timesheetDate: row.timesheet_date,
    durationSeconds: computeDuration(row),
    totalTimeWorked: row.total_time_worked ?? undefined,
    notes: row.notes ?? undefined,
    contractor: row.contractor ?? undefined,
    category: row.category,
    sourceShiftId: row.source_shift,
    linkedEventId: row.linked_event,
    scheduledStart: null,
    scheduledEnd: null,
    eventName: null,
    venueName: null,
    eventTimeZone: null,
    callerName: null,
    callerPhone: null,
    checkInLat: row.check_in_lat,
    checkInLng: row.check_in_long,
    checkOutLat: row.check_out_lat,
    checkOutLng: row.check_out_long,
    editedByUser: row.edited_by_user ?? false,
    flags: Array.isArray(row.flags) ? row.flags : [],
    questions: row.questions ?? [],
    contractorDivision: null,
  };
}

export function detectType({ type, bubble_id }: Pick<TimesheetRow, 'type' | 'bubble_id'>): TimesheetType {
  if (type === 'admin' || type === 'call') return type;
  return bubble_id?.startsWith('call:') ? 'call' : 'shift';
}

function defaultTask(type: TimesheetType, category: string | null): string {
  if (type === 'admin') return category || 'Administrative Task';
  return type === 'call' ? 'Phone Support Call' : 'Shift';
}

type Durations = Pick<TimesheetRow, 'time_interval' | 'time_start' | 'time_end' | 'total_time_worked'>;

export function computeDuration({ time_interval, time_start, time_end, total_time_worked }: Durations) {
  if (typeof time_interval === 'number' && time_interval > 0) return time_interval;
  const between = Date.parse(time_end ?? '') - Date.parse(time_start ?? '');
  return between > 0 ? Math.round(between / 1000) : parseDurationString(total_time_worked);
}

/** The reason of the last rejection. */
export function parseRejectionReason(notes: string | null | undefined): string | null {
  const reasons = [...(notes ?? '').matchAll(/\[Rejected:([^\]]*)\]/g)];
  return reasons.at(-1)?.[1]!.trim() || null;
}

/** By the device's calendar, the latest day first. */
export function groupByDate(entries: readonly Timesheet[]): TimesheetDayGroup[] {
  const groups = new Map<string, TimesheetDayGroup>();
  for (const entry of entries) {
    const moment = entry.timesheetDate || entry.timeStart;
    if (!moment) continue;
    const dateKey = dateKeyInTz(moment);
    const group = groups.get(dateKey) ?? {
      dateKey,
      displayDate: new Date(moment),
      totalSeconds: 0,
      entries: [],
    };
    groups.set(dateKey, group);
    group.entries.push(entry);
    group.totalSeconds += entry.durationSeconds;
  }
  return [...groups.values()].sort((a, b) => (a.dateKey < b.dateKey ? 1 : -1));
}
