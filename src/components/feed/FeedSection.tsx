import { feedMode } from '@/api/feed/mode';
import { feedPosts, MODERATOR_LEVEL, myPosts, pendingPosts } from '@/api/feed/posts';
import { Column } from '@/components/basics/Box';
import { Section } from '@/components/basics/SectionTitle';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useStore } from '@/lib/state/store';
import { useAppSettings } from '@/theme/AppSettings';

import { Chip } from '../basics/Chip';
import { EmptyState } from '../states/EmptyState';
import { ErrorState } from '../states/ErrorState';
import { FeedSectionSkeleton } from '../states/FeedPostSkeleton';
import { OldDataLine } from '../states/OldDataLine';
import { ModerationQueue } from './ModerationQueue';
import { SocialFeedPost } from './SocialFeedPost';

/** The staff's photos at the end of the home page. Moderators go through what waits in the same place. */
export function FeedSection() {
  const isShown = useAppSettings().dashboardPrefs.showInsidePerimeter;
  const level = useAuth().userProfile?.levelNumber ?? 0;
  const isModerator = level >= MODERATOR_LEVEL;
  const isReviewing = useStore(feedMode).isReviewing && isModerator;
  const waiting = useLoaded(isShown && isModerator ? pendingPosts : null);
  if (!isShown || level < 2) return null;
  return (
    <Section
      title="Inside the Perimeter"
      hint="Real moments from the field."
      action={
        isModerator && (
          <Chip
            role="button"
            icon={isReviewing ? 'chevron-back' : 'shield-checkmark-outline'}
            selected={isReviewing}
            label={isReviewing ? 'Feed' : waiting.data?.length ? `Review (${waiting.data.length})` : 'Review'}
            accessibilityLabel={isReviewing ? 'Back to feed' : 'Review pending posts'}
            onPress={() => feedMode.change({ isReviewing: !isReviewing })}
          />
        )
      }
    >
      <Column gap="md">{isReviewing ? <ModerationQueue posts={waiting} /> : <SocialFeed />}</Column>
    </Section>
  );
}

function SocialFeed() {
  const posts = useLoaded(feedPosts);
  const mine = useLoaded(myPosts);
  if (posts.failed) return <ErrorState onRetry={posts.refresh} retrying={posts.isRefreshing} />;
  if (!posts.data) return <FeedSectionSkeleton />;
  const all = [...(mine.data ?? []), ...posts.data];
  if (all.length === 0) {
    return (
      <EmptyState
        icon="camera-outline"
        title="No posts yet"
        message="Be the first to share a behind-the-scenes moment!"
      />
    );
  }
  return (
    <>
      <OldDataLine since={posts.oldSince} />
      {all.map((post) => (
        <SocialFeedPost key={post.id} post={post} />
      ))}
    </>
  );
}
