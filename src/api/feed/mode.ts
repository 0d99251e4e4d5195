import { createStore } from '@/lib/state/store';
import { endsWithSession } from '@/services/waitingQuestions';

const START = { isReviewing: false, isSought: false };

/**
 * What the feed's section shows to moderators: the feed, or the posts that wait for them. `isSought` scrolls the section
 * into sight for a moderator who has opened a notice about a post.
 */
export const feedMode = createStore(START);
endsWithSession(() => feedMode.change(START));
