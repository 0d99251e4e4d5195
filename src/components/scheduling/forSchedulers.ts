import { guardedFor } from '@/components/states/Guarded';

/** The screen for those who staff events. */
export const forSchedulers = guardedFor({
  feature: 'Scheduling',
  test: ({ scheduling }, level) => level >= 3 && scheduling,
});
