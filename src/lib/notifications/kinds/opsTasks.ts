import { kinds } from './kind';

export const opsTaskKinds = kinds({
  ops_task: {
    category: 'ops_task',
    icon: 'notifications',
    tier: 'muted',
    fields: ['eventId', 'eventName'],
    choice: null,
    open: ({ eventId, eventName }) =>
      eventId && eventName ? { screen: 'OpsTaskQueue', params: { eventId, eventName } } : 'stay',
  },
});
