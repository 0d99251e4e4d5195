import { createStore } from '@/lib/state/store';

/** What the feed's section shows to moderators: the feed, or what waits for them. */
export const feedMode = createStore<{ isReviewing: boolean }>({ isReviewing: false });
