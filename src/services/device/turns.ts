import { createQueues } from '@/lib/state/createQueue';

/** What has the same name runs one after another. */
export const inTurn = createQueues();
