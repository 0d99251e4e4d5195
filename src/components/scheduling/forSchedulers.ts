import { guardedFor } from '@/components/states/Guarded';

/** Limits a screen to people who staff events. */
export const forSchedulers = guardedFor({
  feature: 'Scheduling',
  test: ({ scheduling }, level) => level >= 3 && scheduling,
});
