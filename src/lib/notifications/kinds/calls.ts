import { kinds } from './kind';

const call = {
  category: 'call',
  icon: 'notifications',
  tier: 'muted',
  fields: [],
  choice: null,
  open: 'stay',
} as const;

export const callKinds = kinds({
  incoming_call: call,
  incoming_call_urgent: call,
  incoming_call_voicemail: call,
});
