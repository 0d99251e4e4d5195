import { createQueues } from '@/lib/state/createQueue';

/** Runs tasks with the same name one after another. */
export const inTurn = createQueues();
