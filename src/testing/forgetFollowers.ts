import type { DataClient } from '@/services/supabaseData';

/** Makes the live service forget what this client follows. As after an update of the hosted service, nobody is told. */
export function forgetFollowers({ realtime }: DataClient): void {
  for (const { topic } of realtime.getChannels())
    realtime.push({ topic, event: 'phx_leave', payload: {}, ref: 'forgotten' });
}
