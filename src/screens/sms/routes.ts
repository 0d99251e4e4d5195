import { ComingScreen } from '../../components/screen/ComingScreen';
import { modal } from '../../lib/navigation/presentations';
import type { Routes } from '../../lib/navigation/routes';

export type SmsRoutes = {
  SmsInbox: undefined;
  SmsThread: { channelTag: string; phoneNumber: string };
  SmsCompose: { prefillBody?: string } | undefined;
};

export const smsRoutes: Routes<SmsRoutes> = {
  SmsInbox: { getComponent: () => ComingScreen },
  SmsThread: {
    getComponent: () => ComingScreen,
    getId: ({ params }) => `${params.channelTag} ${params.phoneNumber}`,
  },
  SmsCompose: { getComponent: () => ComingScreen, options: modal },
};
