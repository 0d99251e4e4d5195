import type { AccessTest } from '@/contexts/session/useAccessGuard';

export const runsErrands: AccessTest = ({ eventOps }, level) => eventOps && level >= 4;
