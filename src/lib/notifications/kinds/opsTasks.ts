/*
 * Leads taps on task notifications to the queue of the task's event.
 */
import { kinds } from './kind';

const task = {
  category: 'ops_task',
  icon: 'notifications',
  tier: 'muted',
  fields: ['taskId', 'eventId', 'eventName'],
  choice: null,
  // The queue needs both values: if either is missing or empty, the tap opens nothing.
  open: ({ eventId, eventName }: { eventId?: string; eventName?: string }) =>
    eventId && eventName ? ({ screen: 'OpsTaskQueue', params: { eventId, eventName } } as const) : 'stay',
} as const;

export const opsTaskKinds = kinds({
  ops_task: task,
  'ops_task/created': task,
  'ops_task/claimed': task,
  'ops_task/completed': task,
  'ops_task/status_change': task,
});
