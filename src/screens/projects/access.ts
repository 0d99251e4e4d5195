import { guardedFor } from '@/components/states/Guarded';
import type { AccessTest } from '@/contexts/session/useAccessGuard';

/** Whether somebody may text clients from the office's number. */
export const textsClients: AccessTest = ({ eventOps, dispatchConsole }, level) =>
  eventOps || dispatchConsole || level >= 6;

export const forProjectHub = guardedFor({ feature: 'Project Hub', test: ({ fullHub }) => fullHub });
