import { coming } from '@/components/screen/coming';
import { modal } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

export type SmsRoutes = {
  SmsInbox: undefined;
  SmsThread: { channelTag: string; phoneNumber: string };
  SmsCompose: { prefillBody?: string } | undefined;
};

export const smsRoutes: Routes<SmsRoutes> = {
  SmsInbox: { getComponent: coming },
  SmsThread: {
    getComponent: coming,
    getId: ({ params }) => `${params.channelTag} ${params.phoneNumber}`,
  },
  SmsCompose: { getComponent: coming, options: modal },
};
