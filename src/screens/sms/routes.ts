import { modal } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { SmsComposeScreen } from './compose/SmsComposeScreen';
import { SmsInboxScreen } from './inbox/SmsInboxScreen';
import { SmsThreadScreen } from './thread/SmsThreadScreen';

export type SmsRoutes = {
  SmsInbox: { showsPending?: boolean } | undefined;
  SmsThread: { channelTag: string; phoneNumber: string };
  SmsCompose: { prefillBody?: string } | undefined;
};

export const smsRoutes: Routes<SmsRoutes> = {
  SmsInbox: { getComponent: () => SmsInboxScreen },
  SmsThread: {
    getComponent: () => SmsThreadScreen,
    getId: ({ params }) => `${params.channelTag} ${params.phoneNumber}`,
  },
  SmsCompose: { getComponent: () => SmsComposeScreen, options: modal },
};
