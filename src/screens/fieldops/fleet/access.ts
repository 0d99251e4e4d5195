import { guardedFor } from '@/components/states/Guarded';

export const forFleetKeepers = guardedFor({ feature: 'Vehicle Records', test: ({ fleet }) => fleet });
