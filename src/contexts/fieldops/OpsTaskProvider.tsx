/*
 * Holds a user's chosen event, filters and sort order in a context, and offers components that
 * event's task queue with the actions on it. The hook loads the whole queue and derives the shown
 * list from it with the current view. A task that was created, claimed or given a new status is
 * announced once the server call has succeeded. A move is shown at once instead, and announces
 * nothing. The hook throws outside the provider, whereas the staff list needs no context.
 */
import { createContext, useContext, useState, type ReactNode } from 'react';

import { triggerOpsTaskNotification, type OpsTaskNews } from '@/api/opsTasks/notices';
import {
  claimTask,
  createOpsTask,
  eventTasks,
  moveTask,
  opsStaff,
  updateTaskStatus,
  type NewOpsTask,
  type OpsStaffMember,
  type OpsTask,
  type TaskStatus,
} from '@/api/opsTasks/tasks';
import { viewTasks, type TaskView } from '@/api/opsTasks/view';
import { movedBehind } from '@/lib/state/movedBehind';
import { attempt } from '@/services/attempt';

import { showAtOnce } from '../data/showAtOnce';
import { useLoaded, type Loaded } from '../data/useLoaded';
import { useAuth } from '../session/AuthProvider';

interface Choice extends TaskView {
  /** The user whose choice this is. */
  userId?: string;
  eventId?: string;
  eventName?: string;
}

const START: Choice = { statusFilter: 'all', typeFilter: 'all', sortMode: 'priority' };

const OpsTaskContext = createContext<readonly [Choice, (change: Partial<Choice>) => void] | null>(null);

/** Remembers for which event somebody works the task queue, and how they filter and sort it, from one visit to the next. */
export function OpsTaskProvider({ children }: { children: ReactNode }) {
  const userId = useAuth().user?.chatUserId ?? undefined;
  const [held, setHeld] = useState(START);
  // The choice belongs to the user who made it. If another one signs in, the ids differ and the
  // start values apply in that same render, so nobody sees a former user's event. Changes build on
  // this value and not on the held state, so the first one also stores the new user's id.
  const choice = held.userId === userId ? held : { ...START, userId };
  return (
    <OpsTaskContext value={[choice, (change) => setHeld({ ...choice, ...change })]}>
      {children}
    </OpsTaskContext>
  );
}

export interface OpsTaskContextValue extends TaskView, Pick<Loaded<OpsTask[]>, 'failed' | 'oldSince'> {
  eventId?: string;
  eventName?: string;
  /** The queue as filtered and sorted. Undefined until it is loaded. */
  tasks: OpsTask[] | undefined;
  /** The whole queue. */
  allTasks: OpsTask[] | undefined;
  /**
   * False while no event is chosen, and after a failed load, so that neither case looks like
   * endless waiting.
   */
  loading: boolean;
  refreshing: boolean;
  refresh(): void;
  setStatusFilter(filter: TaskView['statusFilter']): void;
  setTypeFilter(type: string): void;
  setSortMode(mode: TaskView['sortMode']): void;
  setEvent(eventId: string, eventName: string): void;
  leaveEvent(): void;
  createTask(task: NewOpsTask, id: string): Promise<OpsTask>;
  /** `claimTask` to `reopenTask` tell the user if they fail, and return whether it was done. */
  claimTask(taskId: string): Promise<boolean>;
  startTask(taskId: string): Promise<boolean>;
  completeTask(taskId: string): Promise<boolean>;
  cancelTask(taskId: string): Promise<boolean>;
  reopenTask(taskId: string): Promise<boolean>;
  /** Moves a task behind another one in the shown list, or to its top. */
  moveTask(task: OpsTask, after: OpsTask | null): Promise<boolean>;
}

export function useOpsTasks(): OpsTaskContextValue {
  const context = useContext(OpsTaskContext);
  if (!context) throw new Error('useOpsTasks must be inside OpsTaskProvider');
  const [{ eventId, eventName, ...view }, change] = context;
  const { user } = useAuth();
  const userId = user?.chatUserId ?? '';
  const read = eventId ? eventTasks(eventId) : null;
  const loaded = useLoaded(read);
  const tasks = loaded.data && viewTasks(loaded.data, view, userId);

  // Nothing waits for the notification, so it can't delay the result of the action that it
  // reports.
  function tell(task: OpsTask, action: OpsTaskNews['action']): void {
    const actorName = user?.firstName || 'Unknown';
    void triggerOpsTaskNotification({ task, action, actorName, actorId: userId, eventName: eventName ?? '' });
  }

  // The task that the server returns is what gets announced. Completion has its own action;
  // starting, cancelling and reopening all go out as a status change.
  const setStatus = (taskId: string, status: TaskStatus) =>
    attempt(
      async () =>
        tell(await updateTaskStatus(taskId, status), status === 'completed' ? 'completed' : 'status_change'),
      { failureTitle: 'Error', failureMessage: 'Failed to update task' },
    );

  return {
    ...view,
    eventId,
    eventName,
    tasks,
    allTasks: loaded.data,
    loading: Boolean(eventId) && !loaded.data && !loaded.failed,
    failed: loaded.failed,
    oldSince: loaded.oldSince,
    refreshing: loaded.isRefreshing,
    refresh: loaded.refresh,
    setStatusFilter: (statusFilter) => change({ statusFilter }),
    setTypeFilter: (typeFilter) => change({ typeFilter }),
    setSortMode: (sortMode) => change({ sortMode }),
    setEvent: (id, name) => change({ eventId: id, eventName: name }),
    // Clears the event but keeps the filters and the sort order for the next one.
    leaveEvent: () => change({ eventId: undefined, eventName: undefined }),
    // Not wrapped in attempt like the other writes: a failure reaches the caller, who otherwise
    // gets the new task.
    async createTask(wanted, id) {
      const task = await createOpsTask(wanted, id);
      tell(task, 'created');
      return task;
    },
    claimTask: (taskId) =>
      attempt(async () => tell(await claimTask(taskId, userId), 'claimed'), {
        failureTitle: 'Error',
        failureMessage: 'Failed to claim task',
      }),
    startTask: (taskId) => setStatus(taskId, 'in_progress'),
    completeTask: (taskId) => setStatus(taskId, 'completed'),
    cancelTask: (taskId) => setStatus(taskId, 'cancelled'),
    reopenTask: (taskId) => setStatus(taskId, 'open'),
    async moveTask(task, after) {
      // The top means the top of the shown list, which a filter may have shortened, so the place
      // is given relative to its first other task. If there is no other task, there is nothing to
      // move past, and the result is false without a request.
      const first = tasks?.find(({ id }) => id !== task.id);
      if (!read || !first) return false;
      const place = after ? { after: after.id } : { before: first.id };
      return attempt(
        () =>
          showAtOnce(
            read,
            (queue) => withMoved(queue, task, place),
            () => moveTask(task.id, place),
            { again: true },
          ),
        { failureTitle: 'Error', failureMessage: 'Failed to update task' },
      );
    },
  };
}

/**
 * Works on the whole queue, with the moved task taken out before positions are looked up. In A, B,
 * C, D, moving D before B leaves A, B, C; B is at 1, less one is 0, so D goes behind A. Before A
 * the index is -1, which finds no task and passes null.
 */
function withMoved(
  queue: OpsTask[],
  task: OpsTask,
  place: { after: string } | { before: string },
): OpsTask[] {
  const others = queue.filter(({ id }) => id !== task.id);
  const index =
    'after' in place
      ? others.findIndex(({ id }) => id === place.after)
      : others.findIndex(({ id }) => id === place.before) - 1;
  return movedBehind([task, ...others], task, others[index] ?? null);
}

export function useOpsStaff(): Loaded<OpsStaffMember[]> {
  return useLoaded(opsStaff);
}
