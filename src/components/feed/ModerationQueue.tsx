import { moderatePost, type FeedPost } from '@/api/feed/posts';
import type { Loaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { explainError } from '@/lib/text/errorText';
import { formatLogTimestamp24 } from '@/lib/time/time24';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Button } from '../basics/Button';
import { Text } from '../basics/Text';
import { useSending } from '../forms/useSending';
import { askForText } from '../overlays/askForText';
import { EmptyState } from '../states/EmptyState';
import { ErrorState } from '../states/ErrorState';
import { FeedSectionSkeleton } from '../states/FeedPostSkeleton';
import { PostFrame } from './PostFrame';

/** What waits for a moderator: new posts, and those that somebody wants gone. */
export function ModerationQueue({ posts }: { posts: Loaded<FeedPost[]> }) {
  const { data, failed, refresh, isRefreshing } = posts;
  if (failed) return <ErrorState onRetry={refresh} retrying={isRefreshing} />;
  if (!data) return <FeedSectionSkeleton />;
  if (data.length === 0) {
    return (
      <EmptyState icon="checkmark-circle" title="All caught up" message="No posts waiting for review." />
    );
  }
  return (
    <>
      <Text capitals size="label" weight="semiBold" color="textSecondary">
        {`${data.length} ${data.length === 1 ? 'post' : 'posts'} pending review`}
      </Text>
      {data.map((post) => (
        <PendingPost key={`${post.id} ${post.revision}`} post={post} />
      ))}
    </>
  );
}

function PendingPost({ post }: { post: FeedPost }) {
  const moderatorId = useAuth().user?.chatUserId;
  const { isSending, run } = useSending();
  const decide = (action: 'approve' | 'reject', reason?: string) =>
    run(async () => (moderatorId ? moderatePost(moderatorId, post, action, reason) : false), {
      explain: (error) => ({
        title: 'Error',
        message: `Failed to ${action}: ${explainError(error, 'Please try again.')}`,
      }),
    });

  async function reject(text?: string): Promise<void> {
    const reason = await askForText({
      title: 'Reject Post',
      message: 'Optionally provide a reason (the author will see this).',
      placeholder: 'Reason (optional)',
      confirmLabel: 'Reject',
      multiline: true,
      isOptional: true,
      text,
    });
    if (reason !== null && !(await decide('reject', reason.trim()))) await reject(reason);
  }

  return (
    <PostFrame post={post} when={formatLogTimestamp24(post.createdAt)}>
      <Column gap="sm" padX="md">
        {post.reports.map(({ reason, details }, index) => (
          <Row key={index} gap="sm" align="start">
            <Icon name="flag-outline" size={18} color="alert" />
            <Text fill>
              {`${reason === 'removal_request' ? 'Removal requested' : 'Reported'}${details ? `: ${details}` : ''}`}
            </Text>
          </Row>
        ))}
        <Row gap="sm">
          <Column fill>
            <Button
              kind="destructive"
              icon="close"
              label="Reject"
              disabled={isSending}
              onPress={() => void reject()}
            />
          </Column>
          <Column fill>
            <Button
              kind="go"
              icon="checkmark"
              label="Approve"
              busy={isSending}
              onPress={() => void decide('approve')}
            />
          </Column>
        </Row>
      </Column>
    </PostFrame>
  );
}
