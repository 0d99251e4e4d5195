import { useIsFocused } from '@react-navigation/native';
import { useContext, useEffect, useRef } from 'react';
import { View } from 'react-native';

import { feedMode } from '@/api/feed/mode';
import {
  feedPosts,
  MODERATOR_LEVEL,
  myPosts,
  pendingPostCount,
  pendingPosts,
  READER_LEVEL,
} from '@/api/feed/posts';
import { Column } from '@/components/basics/Box';
import { Section } from '@/components/basics/SectionTitle';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useStore } from '@/lib/state/store';
import { withCount } from '@/lib/text/countOf';
import { useAppSettings } from '@/theme/AppSettings';

import { Chip } from '../basics/Chip';
import { Columns } from '../screen/Columns';
import { ScrollToContext } from '../screen/scrollTo';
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
  const { isReviewing: isReviewWanted, isSought } = useStore(feedMode);
  const isReviewing = isReviewWanted && isModerator;
  const waiting = useLoaded(isShown && isModerator ? pendingPosts : null);
  // Only the oldest waiting posts are loaded, so the server counts them all. The next ones are loaded as these are decided.
  const counted = useLoaded(isShown && isModerator ? pendingPostCount : null).data ?? 0;
  const count = Math.max(counted, waiting.data?.length ?? 0);
  const section = useRef<View>(null);
  const scrollTo = useContext(ScrollToContext);
  const isInFront = useIsFocused();
  const comesIntoSight = isSought && isInFront && Boolean(waiting.data);
  useEffect(() => {
    if (!comesIntoSight || !section.current) return;
    scrollTo(section.current);
    feedMode.change({ isSought: false });
  }, [comesIntoSight, scrollTo]);
  if (!isShown || level < READER_LEVEL) return null;
  return (
    <View ref={section}>
      <Section
        title="Inside the Perimeter"
        hint="Real moments from the field."
        action={
          isModerator && (
            <Chip
              role="button"
              icon={isReviewing ? 'chevron-back' : 'shield-checkmark-outline'}
              selected={isReviewing}
              label={isReviewing ? 'Feed' : withCount('Review', count)}
              accessibilityLabel={isReviewing ? 'Back to feed' : 'Review pending posts'}
              onPress={() => feedMode.change({ isReviewing: !isReviewing })}
            />
          )
        }
      >
        <Column gap="md">
          {isReviewing ? <ModerationQueue posts={waiting} count={count} /> : <SocialFeed />}
        </Column>
      </Section>
    </View>
  );
}

function SocialFeed() {
  const posts = useLoaded(feedPosts);
  const mine = useLoaded(myPosts);
  if (posts.failed) return <ErrorState onRetry={posts.refresh} retrying={posts.isRefreshing} />;
  if (!posts.data || !(mine.data || mine.failed)) return <FeedSectionSkeleton />;
  const all = [...(mine.data ?? []), ...posts.data];
  if (all.length === 0 && !mine.failed) {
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
      <OldDataLine since={posts.oldSince ?? mine.oldSince} />
      {mine.failed && (
        <ErrorState
          title="Your pending posts didn’t load"
          onRetry={mine.refresh}
          retrying={mine.isRefreshing}
        />
      )}
      <Columns most={2}>
        {all.map((post) => (
          <SocialFeedPost key={post.id} post={post} />
        ))}
      </Columns>
    </>
  );
}
