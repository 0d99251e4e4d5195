import { createResultSlot } from '@/lib/state/resultSlot';

/** The id of the place that was chosen from the list, for the map below it. */
export const chosenPlace = createResultSlot<string>();
