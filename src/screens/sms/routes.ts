import { comingScreen } from '../../components/comingScreen';
import { modal } from '../../lib/presentations';
import type { Routes } from '../../lib/routes';

export type SmsRoutes = {
  SmsInbox: undefined;
  SmsThread: { channelTag: string; phoneNumber: string };
  SmsCompose: { prefillBody?: string } | undefined;
};

export const smsRoutes: Routes<SmsRoutes> = {
  SmsInbox: { getComponent: comingScreen },
  SmsThread: {
    getComponent: comingScreen,
    getId: ({ params }) => `${params.channelTag} ${params.phoneNumber}`,
  },
  SmsCompose: { getComponent: comingScreen, options: modal },
};
