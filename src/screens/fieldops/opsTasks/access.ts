/*
 * Guards screens with a test that passes for eventOps at level 4 or higher.
 */
import { guardedFor } from '@/components/states/Guarded';

export const forErrands = guardedFor({
  feature: 'Ops Task Queue',
  test: ({ eventOps }, level) => eventOps && level >= 4,
});
