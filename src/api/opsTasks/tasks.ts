/*
 * Reads and changes the ops tasks of an event. The Read objects pair a name with a loader, and
 * some also list the table changes they follow. Creating, claiming and updating a task end in
 * tell, which reports the task under those same names so that its queue, its own entry and its
 * history count as changed. Rules about who may take or move a task are left to the database,
 * whose refusals reach the caller as errors.
 */
import type { Database } from '@sentrova/api';

import { allRows } from '@/services/data/allRows';
import { sendAgainIfLost, sendInTurn, throwUnlessKnown } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

type Tables = Database['public']['Tables'];

/** As stored. */
export interface OpsTask extends Omit<Tables['ops_tasks']['Row'], 'details'> {
  /**
   * The column's type is narrowed by a cast when rows are read; nothing checks at run time that
   * the values are strings.
   */
  details: Record<string, string>;
}
export type OpsTaskHistoryEntry = Tables['ops_task_history']['Row'];

export interface OpsStaffMember {
  /** The account id. */
  id: string;
  display_name: string;
  avatar_url: string | null;
  bubble_user_id: string | null;
}

export type NewOpsTask = Pick<
  OpsTask,
  'event_id' | 'task_type' | 'title' | 'details' | 'deadline' | 'assigned_to' | 'notes'
>;

export type TaskStatus = 'open' | 'claimed' | 'in_progress' | 'completed' | 'cancelled';

export const eventTasks = (eventId: string): Read<OpsTask[]> => ({
  name: ['ops-tasks', eventId],
  load: () => fetchEventTasks(eventId),
  follows: [{ table: 'ops_tasks', filter: `event_id=eq.${eventId}` }],
  isKept: true,
});

/** In the order of the queue. */
export async function fetchEventTasks(eventId: string): Promise<OpsTask[]> {
  // The rows are fetched in pages, which needs an order without ties. Priority and creation time
  // can coincide, so the id decides last; otherwise a task could show up on two pages or on none.
  const rows = await allRows((from, to) =>
    getDataClient()
      .from('ops_tasks')
      .select('*')
      .eq('event_id', eventId)
      .order('priority')
      .order('created_at', { ascending: false })
      .order('id')
      .range(from, to)
      .throwOnError(),
  );
  return rows as OpsTask[];
}

export const opsTask = (taskId: string): Read<OpsTask | null> => ({
  name: ['ops-task', taskId],
  async load() {
    const { data } = await getDataClient()
      .from('ops_tasks')
      .select('*')
      .eq('id', taskId)
      .maybeSingle()
      .throwOnError();
    return data as OpsTask | null;
  },
  follows: [{ table: 'ops_tasks', filter: `id=eq.${taskId}` }],
});

/** The oldest first. */
export const taskHistory = (taskId: string): Read<OpsTaskHistoryEntry[]> => ({
  name: ['ops-task-history', taskId],
  // The signal to load again is a change to the task's own row, not to the history table.
  load: () => fetchTaskHistory(taskId),
  follows: [{ table: 'ops_tasks', filter: `id=eq.${taskId}` }],
});

/**
 * The order matters to callers: the notice about a reopened task takes the last status change as
 * the latest.
 */
export async function fetchTaskHistory(taskId: string): Promise<OpsTaskHistoryEntry[]> {
  const { data } = await getDataClient()
    .from('ops_task_history')
    .select('*')
    .eq('task_id', taskId)
    .order('created_at')
    .throwOnError();
  return data;
}

/** Everybody who may open the queue of tasks. */
export const opsStaff: Read<OpsStaffMember[]> = { name: ['ops-staff'], load: fetchEventOpsStaff };

export async function fetchEventOpsStaff(): Promise<OpsStaffMember[]> {
  const { data } = await getDataClient().rpc('get_ops_staff').throwOnError();
  return data;
}

/** Creating a task again with the same id returns the one that is there. */
export async function createOpsTask(task: NewOpsTask, id: string): Promise<OpsTask> {
  // Sent without a retry. A caller who tries again must pass the same id, or a second task is
  // created.
  const { error } = await getDataClient()
    .from('ops_tasks')
    .insert({ id, ...task });
  throwUnlessKnown(error);
  // Read back separately because a repeated insert returns no row. The result is what is stored,
  // which may differ from the task passed in.
  const { data } = await getDataClient().from('ops_tasks').select('*').eq('id', id).single().throwOnError();
  return tell(data as OpsTask);
}

/** Fails if somebody else has the task, and says who. */
export function claimTask(taskId: string, userId: string): Promise<OpsTask> {
  // Doesn't look first at who holds the task, since that answer could be out of date by the time
  // of the update; the database decides and refuses.
  return update(taskId, { status: 'claimed', assigned_to: userId, claimed_at: new Date().toISOString() });
}

/**
 * Sends the status alone. The fields that depend on it, such as who completed the task or the
 * holder cleared on reopening, come back in the returned row.
 */
export function updateTaskStatus(taskId: string, status: TaskStatus): Promise<OpsTask> {
  return update(taskId, { status });
}

async function update(taskId: string, values: Partial<OpsTask>): Promise<OpsTask> {
  // The values are absolute, so sending them twice asks for the same state. If no row matches the
  // id, single makes this fail instead of returning nothing.
  const { data } = await sendAgainIfLost(() =>
    getDataClient().from('ops_tasks').update(values).eq('id', taskId).select().single().throwOnError(),
  );
  return tell(data as OpsTask);
}

/** Moves a task behind another one or, at the top of the list that the user sees, in front of one. */
export async function moveTask(taskId: string, place: { after: string } | { before: string }): Promise<void> {
  // Moves share one queue name and go out one after another, because a place is given relative to
  // a neighbour and depends on the moves before it.
  await sendInTurn('order of ops tasks', () =>
    getDataClient()
      .rpc('move_ops_task', {
        p_task_id: taskId,
        ...('after' in place ? { p_after_id: place.after } : { p_before_id: place.before }),
      })
      .throwOnError(),
  );
}

/**
 * The keys must match the names of the reads above; if one is renamed on one side alone, its data
 * stays stale after a change.
 */
function tell(task: OpsTask): OpsTask {
  changed('ops-tasks', task.event_id);
  changed('ops-task', task.id);
  changed('ops-task-history', task.id);
  return task;
}
