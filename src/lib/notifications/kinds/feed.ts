/*
 * Leads taps on feed notifications to the dashboard, except for pending posts, which open the
 * review of the feed.
 */
import { kinds } from './kind';

const feed = {
  category: 'feed',
  icon: 'image',
  tier: 'muted',
  fields: ['postId'],
  choice: null,
  open: 'home',
} as const;

export const feedKinds = kinds({
  feed: feed,
  'feed/like': feed,
  'feed/comment': feed,
  'feed/approved': feed,
  'feed/rejected': feed,
  'feed/pending_post': { ...feed, open: 'feedReview' },
});
