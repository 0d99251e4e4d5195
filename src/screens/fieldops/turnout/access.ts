import type { AccessTest } from '@/contexts/session/useAccessGuard';

export const runsUnits: AccessTest = ({ eventOps, dispatchConsole }) => eventOps || dispatchConsole;
