import type { AccountId } from '@/lib/ids';
import { sendAgainIfLost, sendInTurn, throwUnlessKnown } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** One thing to do: written down by oneself, or uniforms to hand over in person. */
export interface HubTask {
  id: string;
  kind: 'manual' | 'uniform';
  title: string;
  dueDate: string | null;
  /** The time zone of a uniform hand-off, which has an hour. */
  timeZone: string | null;
  status: 'open' | 'done';
  orderBubbleId?: string | null;
  /** Where the uniforms are handed over, or for which order. */
  subtitle?: string | null;
}

/** What the user can edit of a task. */
export interface TaskFields {
  title: string;
  notes: string;
  /** Noon in UTC on the day when the task is due. */
  dueDate: string | null;
}

const table = () => getDataClient().from('tasks');

/**
 * The user's tasks. Whoever runs the store has uniform hand-offs, too. These move with their shifts, end with their orders,
 * and some are for whoever does them first.
 */
export const myTasks = (userId: AccountId, runsStore: boolean): Read<HubTask[]> => ({
  name: ['tasks', userId, runsStore],
  load: fetchMyTasks,
  follows: runsStore ? [{ table: 'uniform_shipments' }, { table: 'orders' }] : [],
  isToldInPart: true,
  isKept: true,
});

/** The open tasks come first, then those that are done, the last first, then the hand-offs. */
export async function fetchMyTasks(): Promise<HubTask[]> {
  const [{ data: own }, { data: handOffs }] = await Promise.all([
    table()
      .select('id, title, due_date, status')
      // An answer has 1,000 rows at most: what is done must not push out what is to do.
      .order('status', { ascending: false })
      .order('completed_at', { ascending: false, nullsFirst: false })
      .order('created_at', { ascending: false })
      .throwOnError(),
    getDataClient().rpc('get_my_uniform_handoffs').throwOnError(),
  ]);
  return [
    ...own.map((row): HubTask => ({
      id: row.id,
      kind: 'manual',
      title: row.title,
      dueDate: row.due_date,
      timeZone: null,
      status: row.status === 'done' ? 'done' : 'open',
    })),
    ...handOffs.map((row): HubTask => ({
      id: `uniform_${row.shipment_id}`,
      kind: 'uniform',
      title: 'Hand off uniform',
      dueDate: row.scheduled_date,
      timeZone: row.time_zone,
      status: 'open',
      orderBubbleId: row.order_bubble_id,
      subtitle: [row.event_name, row.venue_name].filter(Boolean).join(' · ') || null,
    })),
  ];
}

export const manualTask = (taskId: string): Read<TaskFields | null> => ({
  name: ['tasks', 'one', taskId],
  load: () => fetchManualTask(taskId),
});

/** Null when it has been deleted. */
export async function fetchManualTask(taskId: string): Promise<TaskFields | null> {
  const { data } = await table()
    .select('title, notes, due_date')
    .eq('id', taskId)
    .maybeSingle()
    .throwOnError();
  return data && { title: data.title, notes: data.notes ?? '', dueDate: data.due_date };
}

/** If a task is sent again with the same id, the stored one stays as it is. */
export async function createTask(task: TaskFields, id: string): Promise<void> {
  const { data: list } = await getDataClient().rpc('ensure_default_task_list').throwOnError();
  const { error } = await table().insert({ id, list_id: list, ...toRow(task), title: task.title.trim() });
  throwUnlessKnown(error);
  changed('tasks');
}

export async function updateTask(taskId: string, changes: Partial<TaskFields>): Promise<void> {
  await write(taskId, toRow(changes));
}

export async function setTaskDone(taskId: string, done: boolean): Promise<void> {
  const now = new Date().toISOString();
  await write(taskId, { status: done ? 'done' : 'open', completed_at: done ? now : null });
}

export async function deleteTask(taskId: string): Promise<void> {
  await sendAgainIfLost(() => table().delete().eq('id', taskId).throwOnError());
  changed('tasks');
}

async function write(taskId: string, values: object): Promise<void> {
  const { data } = await sendInTurn(`task ${taskId}`, () =>
    table()
      .update({ ...values, updated_at: new Date().toISOString() })
      .eq('id', taskId)
      .select('id')
      .throwOnError(),
  );
  changed('tasks');
  if (data.length === 0) throw new Error('This task was deleted on another device.');
}

/** What isn't given is left alone. */
function toRow({ title, notes, dueDate }: Partial<TaskFields>) {
  return { title: title?.trim(), notes: notes === undefined ? undefined : notes || null, due_date: dueDate };
}
