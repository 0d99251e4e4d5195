import { serverTime } from '@/services/serverClock';

import { isOn } from './activeShift';
import type { Shift } from './shift';

export interface RecentShiftEntry {
  shift: Shift;
  variant: 'completed' | 'incomplete';
}

const COMPLETED_FOR_MS = 2 * 60 * 60 * 1000;
const INCOMPLETE_FOR_MS = 7 * 24 * 60 * 60 * 1000;

/** Shifts that were begun and never ended, and those that have just ended. The newest comes first. */
export function classifyRecentShifts(
  shifts: Shift[],
  activeShiftId?: string | null,
  now = serverTime(),
): RecentShiftEntry[] {
  return shifts
    .filter(({ shiftId }) => !activeShiftId || shiftId !== activeShiftId)
    .flatMap((shift) => entryOf(shift, now) ?? [])
    .sort((a, b) => b.at - a.at)
    .map(({ shift, variant }) => ({ shift, variant }));
}

function entryOf(shift: Shift, now: number): (RecentShiftEntry & { at: number }) | null {
  const out = Date.parse(shift.clockOutTime ?? '');
  if (out <= now && now - out < COMPLETED_FOR_MS) return { shift, variant: 'completed', at: out };
  const end = Date.parse(shift.endDate);
  const wasBegun = isInstant(shift.clockInTime) || (isInstant(shift.enrouteTime) && isOn(shift));
  const isIncomplete = Number.isNaN(out) && wasBegun && end < now && now - end < INCOMPLETE_FOR_MS;
  return isIncomplete ? { shift, variant: 'incomplete', at: end } : null;
}

const isInstant = (text: string | undefined) => !Number.isNaN(Date.parse(text ?? ''));

/** Why the shift is listed. */
export function explainRecentShift({ shift, variant }: RecentShiftEntry, now = serverTime()): string {
  if (variant === 'completed') return `Checked out ${ago(now - Date.parse(shift.clockOutTime!))}`;
  return shift.clockInTime ? 'Checked in — never checked out' : 'Marked en route — never checked in';
}

function ago(ms: number): string {
  const minutes = Math.round(ms / 60_000);
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes} min ago`;
  const hours = Math.round(minutes / 60);
  return hours < 24 ? `${hours}h ago` : `${Math.round(hours / 24)}d ago`;
}
