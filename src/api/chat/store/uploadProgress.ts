import { createStore } from '@/lib/state/store';

/** How much of each file that is being uploaded has left this phone, from 0 to 1. */
export const uploadProgress = createStore<Record<string, number | undefined>>({});
