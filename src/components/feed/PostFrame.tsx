/*
 * Lays out a post from top to bottom: status, author, photo, caption, place and whatever the
 * caller adds. It holds no data of its own; `ModerationQueue` and `SocialFeedPost` both use it and
 * pass in the time text, buttons and extra content.
 */
import type { ReactNode } from 'react';

import { photoOf, type FeedPost } from '@/api/feed/posts';

import { Avatar } from '../basics/Avatar';
import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { useIsTight } from '../basics/useTextRoom';
import { Picture } from '../pictures/Picture';

interface PostFrameProps {
  post: FeedPost;
  /** Shown above the post: whether the user's own post has been approved yet. */
  status?: ReactNode;
  /** Beside the author's role. */
  when: string;
  /** At the end of the first line. */
  action?: ReactNode;
  /**
   * Called on a long press on the photo.
   */
  onHoldPhoto?: () => void;
  /**
   * Comes last, under the place.
   */
  children?: ReactNode;
}

/** A photo with who took it, their words and the place. */
export function PostFrame({ post, status, when, action, onHoldPhoto, children }: PostFrameProps) {
  const { authorName, authorRole, authorAvatar, caption, eventName, locationName, visibility } = post;
  // With little room, the facts move out of the author's column to a row of their own below, where
  // the avatar and the action don't narrow them.
  const isTight = useIsTight();
  // Built once and placed in one of two spots. Empty parts are dropped before joining, so a post
  // with the role "Crew", the time "5h" and no event reads "Crew · 5h", without a stray dot.
  const facts = (
    <Row gap="xs">
      <Text shrink size="label" color="textSecondary">
        {[authorRole, when, eventName].filter(Boolean).join(' · ')}
      </Text>
      {visibility === 'connections' && <Icon name="people" size={14} color="iconSecondary" />}
    </Row>
  );
  return (
    <Column background="surface" border radius="lg" gap={12} padY="md">
      {status}
      <Row gap={12} padX="md">
        <Avatar name={authorName} photo={authorAvatar} size={40} />
        <Column fill>
          <Text weight="semiBold">{authorName}</Text>
          {!isTight && facts}
        </Column>
        {action}
      </Row>
      {isTight && <Column padX="md">{facts}</Column>}
      <Picture
        source={photoOf(post)}
        label={`Photo by ${authorName}`}
        aspectRatio={0.8}
        fit="cover"
        onLongPress={onHoldPhoto}
      />
      {caption && (
        <Text style={{ paddingHorizontal: 16 }}>
          <Text weight="bold">{authorName}</Text> {caption}
        </Text>
      )}
      {locationName && (
        <Row gap="xs" padX="md">
          <Icon name="location-outline" size={16} color="iconSecondary" />
          <Text shrink size="label" color="textSecondary">
            {locationName}
          </Text>
        </Row>
      )}
      {children}
    </Column>
  );
}
