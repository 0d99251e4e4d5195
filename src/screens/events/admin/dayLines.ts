import type { AdminShift } from '@/api/scheduling/shifts/adminShifts';

import { groupShiftsByType } from './shiftGroups';

/** A line of an event's page, from the row of days on. */
export type DayLine = { key: string } & (
  | { kind: 'days' | 'day' | 'none' }
  | { kind: 'heading'; label: string; count: number }
  | ({ kind: 'shifts' } & ShiftsOfLine)
);

export interface ShiftsOfLine {
  shifts: readonly AdminShift[];
  isFirst: boolean;
  isLast: boolean;
}

/**
 * A day's shifts in lines of `columns`. The key of a line of shifts is its place and not what it holds, so that another day
 * only fills the lines anew.
 */
export function dayLines(shifts: readonly AdminShift[], columns: number): DayLine[] {
  const lines: DayLine[] = [
    { key: 'days', kind: 'days' },
    { key: 'day', kind: 'day' },
  ];
  if (shifts.length === 0) lines.push({ key: 'none', kind: 'none' });
  let place = 0;
  for (const group of groupShiftsByType(shifts)) {
    const count = group.shifts.length;
    lines.push({ key: `heading ${group.label}`, kind: 'heading', label: group.label, count });
    for (let start = 0; start < count; start += columns) {
      lines.push({
        key: `shifts ${place++}`,
        kind: 'shifts',
        shifts: group.shifts.slice(start, start + columns),
        isFirst: start === 0,
        isLast: start + columns >= count,
      });
    }
  }
  return lines;
}
