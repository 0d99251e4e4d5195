import { guardedFor } from '@/components/states/Guarded';

export const forPeopleManagers = guardedFor({
  feature: 'User Management',
  test: ({ manageUsers }, level) => manageUsers && level >= 4,
});
