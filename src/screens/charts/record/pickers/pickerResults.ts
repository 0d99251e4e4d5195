import type { CareProvider } from '@/api/charts/eventProviders';
import { createResultSlot } from '@/lib/state/resultSlot';

/** The provider who was picked, for the screen that opened the picker: `usePickerResult(pickedProvider, add)`. */
export const pickedProvider = createResultSlot<CareProvider>();
export const consumePendingProvider = pickedProvider.consume;

/** Names of recreational drugs; none when all were taken out. */
export const pickedDrugs = createResultSlot<string[]>();
export const consumePendingDrugSelections = pickedDrugs.consume;
