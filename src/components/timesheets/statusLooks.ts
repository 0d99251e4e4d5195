/*
 * Turns the stored statuses and flags of timesheets into what shows for them: a label, a color
 * and, for flags, an icon. A status is looked up by its key and has a fallback, while flags are
 * picked out of a fixed list that sets their order.
 */
import type { TimesheetStatus } from '@/api/timesheets/status';
import { colors } from '@/theme/tokens';

import type { IconName } from '../basics/Icon';

interface Look {
  label: string;
  color: string;
}

/** The label and the color of each stored status. */
export const STATUS_CONFIG: Record<TimesheetStatus, Look> = {
  'In Progress': { label: 'In Progress', color: '#F5A623' },
  Pending: { label: 'Pending', color: '#9B59B6' },
  'Ready to Submit': { label: 'Ready', color: '#2659D2' },
  Submitted: { label: 'Submitted', color: '#9B59B6' },
  Approved: { label: 'Approved', color: '#17DB4E' },
  'Exported for Payout': { label: 'Paid', color: '#6B7280' },
  Rejected: { label: 'Rejected', color: '#EF4444' },
  Discarded: { label: 'Discarded', color: '#7A7A7A' },
};

export function statusLookOf(status: string): Look {
  // The cast admits that the table may lack a status, so the fallback is reachable: 'Odd' keeps
  // its own name in gray, while 'Exported for Payout' shows as 'Paid'.
  return (STATUS_CONFIG as Partial<Record<string, Look>>)[status] ?? { label: status, color: '#7A7A7A' };
}

/** The colors of the counts and dots about a day or a week. */
export const PENDING_COLOR = '#B27BE8';
export const APPROVED_COLOR = '#4ADE80';
export const REVIEWED_COLOR = '#17DB4E';

export interface FlagLook extends Look {
  flag: string;
  icon: IconName;
}

/** The flags, in the order in which they show. */
const FLAG_LOOKS: readonly FlagLook[] = [
  { flag: 'missed', label: 'MISSED', icon: 'pencil', color: colors.alert },
  { flag: 'admin_override', label: 'OVERRIDE', icon: 'shield', color: colors.destructive },
  { flag: 'late_check_in', label: 'LATE IN', icon: 'log-in', color: colors.alert },
  { flag: 'late_check_out', label: 'LATE OUT', icon: 'log-out', color: colors.alert },
  { flag: 'early_check_out', label: 'EARLY OUT', icon: 'exit', color: colors.alert },
];

export const OFF_SCHEDULE_FLAGS: readonly string[] = ['late_check_in', 'late_check_out', 'early_check_out'];

export function flagLooksOf(flags: readonly string[]): FlagLook[] {
  // Filters the table and not the argument, so unknown flags and duplicates drop out:
  // ['late_check_out', 'missed'] gives MISSED, then LATE OUT.
  return FLAG_LOOKS.filter(({ flag }) => flags.includes(flag));
}
