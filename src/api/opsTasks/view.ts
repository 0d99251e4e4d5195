/*
 * Narrows and sorts a list of tasks to the view that a user has chosen, and words a task's
 * deadline for display. In viewTasks the type filter runs first, then the status filter, and the
 * comparator that ORDERS holds for the sort mode arranges what is left. formatDeadline stands
 * apart from this and needs only a time, a clock and a zone.
 */
import { formatDateTime24, formatTime24, sameCalendarDayInTz } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import type { OpsTask } from './tasks';

export const STATUS_FILTERS = [
  { key: 'all', label: 'All' },
  { key: 'open', label: 'Open' },
  { key: 'mine', label: 'Mine' },
  { key: 'done', label: 'Done' },
] as const;
export type StatusFilter = (typeof STATUS_FILTERS)[number]['key'];

export const SORT_MODES = [
  { value: 'priority', label: 'Priority' },
  { value: 'deadline', label: 'Deadline' },
  { value: 'created', label: 'Newest' },
  { value: 'status', label: 'Status' },
] as const;
export type SortMode = (typeof SORT_MODES)[number]['value'];

export interface TaskView {
  statusFilter: StatusFilter;
  /** "all", or a type's key. */
  typeFilter: string;
  sortMode: SortMode;
}

const STATUS_ORDER = ['open', 'claimed', 'in_progress', 'completed', 'cancelled'];

export const isDone = ({ status }: Pick<OpsTask, 'status'>) => ['completed', 'cancelled'].includes(status);

/** The tasks that somebody wants to see, in the order that they chose. */
export function viewTasks(tasks: readonly OpsTask[], view: TaskView, userId: string | undefined): OpsTask[] {
  const { statusFilter, typeFilter, sortMode } = view;
  return tasks
    .filter((task) => typeFilter === 'all' || task.task_type === typeFilter)
    .filter((task) => {
      // The first three places of STATUS_ORDER are the unfinished statuses, so claimed and
      // in_progress tasks pass as open too. Reordering that list changes this filter as well as
      // the sort.
      if (statusFilter === 'open') return STATUS_ORDER.slice(0, 3).includes(task.status);
      if (statusFilter === 'mine') return task.assigned_to === userId || task.created_by === userId;
      return statusFilter === 'all' || isDone(task);
    })
    .sort(ORDERS[sortMode]);
}

const ORDERS: Record<SortMode, (a: OpsTask, b: OpsTask) => number> = {
  // Array sorting is stable, so a constant 0 keeps the order in which the tasks came in.
  priority: () => 0,
  // Tasks without a deadline come last. A date that can't be parsed gives NaN, which becomes a tie
  // here.
  deadline: (a, b) => timeOf(a.deadline) - timeOf(b.deadline) || 0,
  created: (a, b) => timeOf(b.created_at) - timeOf(a.created_at),
  status: (a, b) => placeOf(a.status) - placeOf(b.status),
};

const timeOf = (time: string | null) => (time ? Date.parse(time) : Number.MAX_SAFE_INTEGER);
/**
 * An unknown status gets -1 + 99 = 98 and so lands behind cancelled, which has 4.
 */
const placeOf = (status: string) => STATUS_ORDER.indexOf(status) + (STATUS_ORDER.includes(status) ? 0 : 99);

const URGENT_MS = 30 * 60_000;

export interface Deadline {
  text: string;
  urgent: boolean;
  overdue: boolean;
}

export function formatDeadline(
  deadline: string | null | undefined,
  now = Date.now(),
  zone?: Zone,
): Deadline | null {
  if (!deadline) return null;
  const left = Date.parse(deadline) - now;
  const isToday = sameCalendarDayInTz(deadline, new Date(now), zone);
  const time = isToday ? formatTime24(deadline, zone) : formatDateTime24(deadline, zone);
  if (left < 0) return { text: `Overdue (${time})`, urgent: true, overdue: true };
  // Exactly 30 minutes left is already urgent, and 0 left is still due, not overdue.
  return { text: `Due ${time}`, urgent: left <= URGENT_MS, overdue: false };
}
