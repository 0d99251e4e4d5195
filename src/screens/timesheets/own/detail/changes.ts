/*
 * Turns raw history rows into groups and readable texts for the history section. The lookup tables
 * are partial on purpose: an unlisted role reads as "System", and an unlisted field keeps its
 * stored name.
 */
import type { TimesheetHistoryEntry } from '@/api/timesheets/queries';
import { formatDateTime24WithTz } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

/** Groups the fields that somebody changed at the same time. Their rows follow each other. */
export function groupChanges(rows: readonly TimesheetHistoryEntry[]): TimesheetHistoryEntry[][] {
  const groups: TimesheetHistoryEntry[][] = [];
  for (const row of rows) {
    // Compares with the last group only, so the order of the rows matters. Two rows by A and one
    // by B at the same moment give groups of two and one, but the order A, B, A gives three
    // groups.
    const first = groups.at(-1)?.[0];
    const isSame = first?.changedAt === row.changedAt && first.changedByUsersId === row.changedByUsersId;
    if (isSame) groups.at(-1)!.push(row);
    else groups.push([row]);
  }
  return groups;
}

const ROLES: Partial<Record<string, string>> = { reviewer: 'Reviewer', contractor: 'Contractor' };

export function actorLabel({ changedByRole, changedByName }: TimesheetHistoryEntry): string {
  const role = ROLES[changedByRole ?? ''] ?? 'System';
  return changedByName ? `${role}: ${changedByName}` : role;
}

const FIELDS: Partial<Record<string, string>> = {
  time_start: 'Start time',
  time_end: 'End time',
  notes: 'Notes',
  status: 'Status',
};

export function fieldLabel(field: string): string {
  return FIELDS[field] ?? field;
}

export function formatValue(field: string, value: unknown, zone: Zone): string {
  if (value === null || value === undefined) return '—';
  const isTime = field === 'time_start' || field === 'time_end';
  // Anything that isn't a parseable time is shown as it is, since formatting an invalid date could
  // fail or mislead.
  if (typeof value !== 'string' || !isTime || Number.isNaN(Date.parse(value))) return String(value);
  return formatDateTime24WithTz(value, zone);
}
