import { createStore } from '@/lib/state/store';
import { endsWithSession } from '@/services/waitingQuestions';

const START = { isReviewing: false, isSought: false };

/**
 * What the feed's section shows to moderators: the feed, or what waits for them. It comes into sight for whoever seeks it
 * from elsewhere.
 */
export const feedMode = createStore(START);
endsWithSession(() => feedMode.change(START));
