/*
 * Turns a change to an ops task into an app notification for the people it concerns. The
 * recipients are worked out from the action and from the task as it stands after the change, then
 * the actor is taken out, and nothing is sent if nobody remains. A reopened task no longer names
 * its holder, so the task's history supplies the people to tell.
 */
import { quietly, sendAppNotification } from '../notifications/notices';
import { fetchEventOpsStaff, fetchTaskHistory, type OpsTask } from './tasks';
import { formatTaskType } from './vocabulary';

export interface OpsTaskNews {
  /**
   * Must be the task after the change, because the recipients and the words are taken from its
   * current holder and status.
   */
  task: OpsTask;
  action: 'created' | 'claimed' | 'completed' | 'status_change';
  actorName: string;
  /** The account id of the person who did this. */
  actorId: string;
  eventName: string;
}

/** Tells the people whom the change of a task concerns, except the person who made it. Never throws. */
export function triggerOpsTaskNotification(news: OpsTaskNews): Promise<void> {
  return quietly(async () => {
    const { task, action, actorId, eventName } = news;
    // A set, because one person can be both creator and holder and should be told once.
    const recipients = new Set(await concerned(news));
    recipients.delete(actorId);
    if (recipients.size === 0) return;
    await sendAppNotification('supabase', {
      recipients: [...recipients],
      kind: `ops_task/${action}`,
      ...wordsOf(news),
      data: { taskId: task.id, eventId: task.event_id, eventName },
    });
  });
}

async function concerned({ task, action }: OpsTaskNews): Promise<string[]> {
  const { assigned_to: holder, created_by: creator } = task;
  // A new task without a holder is announced to the whole ops staff; one with a holder concerns
  // that person alone.
  if (action === 'created' && !holder) return (await fetchEventOpsStaff()).map(({ id }) => id);
  // Built anew on each call, so the push below can't carry people over into a later notification.
  const people = { created: [holder], claimed: [creator], completed: [creator, holder] };
  const told = action === 'status_change' ? people.completed : people[action];
  if (task.status === 'open' && action === 'status_change') told.push(...(await formerHolders(task)));
  // An account id can be null here, for example when nobody held the task or its creator is gone.
  return told.filter((id) => id !== null);
}

/** The people who held or finished a task that is open again. The server has taken them off the task. */
async function formerHolders({ id }: OpsTask): Promise<(string | null)[]> {
  // The history comes oldest first, so the last status change is the reopening, and its old value
  // shows the task just before. Without such an entry, both ids fall back to null.
  const last = (await fetchTaskHistory(id)).findLast((entry) => entry.action === 'status_change');
  const { assigned_to = null, completed_by = null } = (last?.old_value ?? {}) as Partial<OpsTask>;
  return [assigned_to, completed_by];
}

function wordsOf({ task, action, actorName, eventName }: OpsTaskNews): { title: string; body: string } {
  const { title } = task;
  const type = formatTaskType(task.task_type);
  switch (action) {
    case 'created':
      return {
        title: `New Ops Task: ${title}`,
        body: task.assigned_to
          ? `${actorName} assigned you a ${type} task`
          : `${actorName} created a ${type} task at ${eventName}`,
      };
    case 'claimed':
      return { title: `Task Claimed: ${title}`, body: `${actorName} claimed your ${type} task` };
    case 'completed':
      return { title: `Task Completed: ${title}`, body: `${actorName} completed ${type}: ${title}` };
    case 'status_change':
      return { title: `Task Updated: ${title}`, body: `${actorName} changed status to ${task.status}` };
  }
}
