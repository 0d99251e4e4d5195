import { guardedFor } from '@/components/states/Guarded';
import type { AccessTest } from '@/contexts/session/useAccessGuard';

export const runsErrands: AccessTest = ({ eventOps }, level) => eventOps && level >= 4;

export const forErrands = guardedFor({ feature: 'Ops Task Queue', test: runsErrands });
