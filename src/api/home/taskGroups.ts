import type { HubTask } from './tasks';

export const TASK_GROUPS = {
  overdue: 'Overdue',
  today: 'Today',
  upcoming: 'Upcoming',
  nodate: 'No date',
  completed: 'Completed',
} as const;

export type TaskGroup = keyof typeof TASK_GROUPS;
export type HubTaskGroups = Record<TaskGroup, HubTask[]>;

const DAY_MS = 86_400_000;

/** The group of a task that isn't done, by the days of the phone. */
export function bucketOf(
  { dueDate }: Pick<HubTask, 'dueDate'>,
  now: number,
): Exclude<TaskGroup, 'completed'> {
  if (!dueDate) return 'nodate';
  const due = Date.parse(dueDate);
  const start = new Date(now).setHours(0, 0, 0, 0);
  if (due < start) return 'overdue';
  return due < start + DAY_MS ? 'today' : 'upcoming';
}

/**
 * Groups the tasks. Those with a due date are sorted by it. Tasks without one, and those that are done, stay in their order.
 */
export function groupHubTasks(tasks: readonly HubTask[], now: number): HubTaskGroups {
  const groups: HubTaskGroups = { overdue: [], today: [], upcoming: [], nodate: [], completed: [] };
  for (const task of tasks) groups[task.status === 'done' ? 'completed' : bucketOf(task, now)].push(task);
  for (const group of [groups.overdue, groups.today, groups.upcoming]) {
    group.sort((one, other) => Date.parse(one.dueDate!) - Date.parse(other.dueDate!));
  }
  return groups;
}

/** How many tasks are due today or overdue. */
export function hubCount(tasks: readonly HubTask[], now: number): number {
  const { overdue, today } = groupHubTasks(tasks, now);
  return overdue.length + today.length;
}

/** Noon in UTC of the day that the phone shows: the same day nearly everywhere. */
export function noonOf(day: Date): string {
  return new Date(Date.UTC(day.getFullYear(), day.getMonth(), day.getDate(), 12)).toISOString();
}
