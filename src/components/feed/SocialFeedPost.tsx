/*
 * Shows a post in the feed with its options, and once it is approved also its heart, comments and,
 * for moderators, sharing. `SocialFeedPost` fills the slots of `PostFrame` and keeps whether the
 * comments are open. `Heart` shows a tap before the server knows of it: a state holds the wish for
 * the display, while a ref holds the latest wish for the loop that sends it. When the loaded post
 * agrees with the wish, the wish is dropped and the loaded value decides again.
 */
import { useRef, useState } from 'react';

import { likeFeedPost, photoOf, unlikeFeedPost, MODERATOR_LEVEL, type FeedPost } from '@/api/feed/posts';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { countOf } from '@/lib/text/countOf';
import { formatShortAge } from '@/lib/time/relativeTime';
import { formatDay } from '@/lib/time/days';
import { changed } from '@/services/data/reads';
import { attempt } from '@/services/attempt';
import { canDownloadImages, saveImageToDevice } from '@/services/pictures/saveImage';
import { shareImage } from '@/services/pictures/shareImage';
import { signedLink } from '@/services/pictures/signedLinks';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Badge } from '../basics/Badge';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { TextButton } from '../basics/TextButton';
import { PostComments } from './PostComments';
import { PostFrame } from './PostFrame';
import { usePostOptions } from './usePostOptions';

export function SocialFeedPost({ post }: { post: FeedPost }) {
  const { user, userProfile } = useAuth();
  const level = userProfile?.levelNumber ?? 0;
  const [isCommenting, setCommenting] = useState(false);
  const askWhat = usePostOptions(post);
  const now = useServerNow();
  const photo = photoOf(post);
  // The link is requested when the user saves or shares, not when the post is drawn. Both callers
  // wrap this in `attempt`, which therefore also covers a link that can't be had.
  const withPhoto = async (hand: (address: string) => Promise<unknown>) =>
    hand(await signedLink(photo.bucket, photo.path));
  // Until approval there is no heart, comment or share button. Only the author sees a badge then:
  // "Pending Review" for `pending`, and "Not Approved" for any other status, with the reason if
  // there is one.
  const isOut = post.status === 'approved';
  return (
    <PostFrame
      post={post}
      status={
        post.authorId === user?.chatUserId &&
        !isOut && (
          <Row padX="md">
            {post.status === 'pending' ? (
              <Badge icon="time-outline" label="Pending Review" tone="warning" />
            ) : (
              <Badge
                icon="close-circle-outline"
                label={post.rejectionReason ? `Not Approved — ${post.rejectionReason}` : 'Not Approved'}
                tone="danger"
              />
            )}
          </Row>
        )
      }
      when={ageOf(post.createdAt, now)}
      action={<IconButton icon="ellipsis-horizontal" label="Post Options" onPress={askWhat} />}
      onHoldPhoto={
        canDownloadImages(level)
          ? () => void attempt(() => withPhoto((address) => saveImageToDevice(address, level)))
          : undefined
      }
    >
      {isOut && (
        <Column>
          <Row wrap gap="xs" padX="sm">
            <Heart post={post} />
            <IconButton
              icon="chatbubble-outline"
              label={isCommenting ? 'Hide comments' : 'Comments'}
              onPress={() => setCommenting(!isCommenting)}
            />
            {level >= MODERATOR_LEVEL && (
              <IconButton
                icon="paper-plane-outline"
                label="Share"
                onPress={() =>
                  void attempt(() => withPhoto((address) => shareImage(address, `post-${post.id}.jpg`)))
                }
              />
            )}
            {post.commentCount > 0 && (
              <TextButton
                label={countOf(post.commentCount, 'comment')}
                onPress={() => setCommenting(!isCommenting)}
              />
            )}
          </Row>
          {isCommenting && <PostComments post={post} />}
        </Column>
      )}
    </PostFrame>
  );
}

/**
 * The button that likes a post. The heart fills at once. Quick taps are sent one after the other, and the last one counts.
 */
function Heart({ post }: { post: FeedPost }) {
  const { user } = useAuth();
  // Null means that the user has no open wish and the loaded post decides.
  const [wished, setWished] = useState<boolean | null>(null);
  // A ref, because the sending loop must see taps made after it started. A state would keep the
  // value from the render in which the loop began.
  const lastWish = useRef(false);
  const [isSending, sendAlone] = useOneAtATime();
  // The loaded post has caught up with the last tap. From now on it decides, so that taps on the user's other phone show
  // too.
  if (wished === post.isLikedByUser && !isSending) setWished(null);
  // The loaded count already includes the user's stored like, so only the difference is added.
  // With 4 likes and a fresh tap it is 4 + 1 - 0 = 5; once the post is loaded again it is 5 + 1 -
  // 1 = 5, so the number doesn't jump.
  const isLiked = wished ?? post.isLikedByUser;
  const count = post.likeCount + Number(isLiked) - Number(post.isLikedByUser);

  function toggle() {
    const userId = user?.chatUserId;
    if (!userId) return;
    // Set before sending, so that a loop already under way picks up this tap.
    lastWish.current = !isLiked;
    setWished(!isLiked);
    void sendAlone(async () => {
      // What the server should hold as far as this loop knows. Two quick taps on an unliked post:
      // the like is sent, `stored` becomes true, the ref says false by now, so the unlike follows
      // and the loop ends with both false.
      let stored = isLiked;
      while (stored !== lastWish.current) {
        // Copied, since another tap can change the ref during the request. `stored` must record
        // what was really sent.
        const next = lastWish.current;
        const isDone = await attempt(
          () => (next ? likeFeedPost(userId, post, user.firstName) : unlikeFeedPost(userId, post.id)),
          {
            explain: () => ({
              title: 'Error',
              message: `Could not ${next ? 'like' : 'unlike'} this post. Please try again.`,
            }),
          },
        );
        // After a failure the heart falls back to the loaded value, and later wishes in this loop
        // are given up.
        if (!isDone) {
          setWished(null);
          break;
        }
        stored = next;
      }
      // Also reached after a failure, as `break` leaves only the loop. An earlier request of the
      // same loop may have succeeded.
      changed('feed', 'posts');
    });
  }

  return (
    <Row>
      <IconButton
        icon={isLiked ? 'heart' : 'heart-outline'}
        label={isLiked ? 'Unlike' : 'Like'}
        color={isLiked ? colors.hvRed : undefined}
        onPress={toggle}
      />
      {count > 0 && <Text weight="semiBold">{countOf(count, 'like')}</Text>}
    </Row>
  );
}

const WEEK_MS = 7 * 24 * 60 * 60 * 1000;

/** Such as "5h", or the day for a post that is older than a week. */
function ageOf(createdAt: string, now: number): string {
  // At exactly seven days the day is shown instead of the age.
  if (now - Date.parse(createdAt) >= WEEK_MS) return formatDay(createdAt, 'Jan 5');
  return formatShortAge(createdAt, now).replace(' ago', '');
}
