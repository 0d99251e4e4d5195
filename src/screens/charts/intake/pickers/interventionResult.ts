import { createResultSlot } from '@/lib/state/resultSlot';

/** Labels in the order of choosing; none when all were taken out. */
export const pickedInterventions = createResultSlot<string[]>();
export const consumePendingInterventions = pickedInterventions.consume;
