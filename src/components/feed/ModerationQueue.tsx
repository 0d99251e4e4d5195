/*
 * Shows the posts that await a decision and sends a moderator's approval or rejection.
 * `ModerationQueue` picks the loading, empty or filled view and gives each post its own
 * `PendingPost`, so one card's sending state doesn't touch the others. Both buttons end in
 * `decide`, which tells whether the matter is settled; `reject` first asks for a reason and asks
 * again as long as `decide` returns false. A card stays on the screen until `posts` brings data
 * without it.
 */
import { moderatePost, PostRefusal, type FeedPost } from '@/api/feed/posts';
import type { Loaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { countOf } from '@/lib/text/countOf';
import { explainError } from '@/lib/text/errorText';
import { formatLogTimestamp24 } from '@/lib/time/time24';

import { Column, Row } from '../basics/Box';
import { IconText } from '../basics/IconText';
import { Button } from '../basics/Button';
import { Text } from '../basics/Text';
import { TextRoom } from '../basics/TextRoom';
import { useSending } from '../forms/useSending';
import { askForText } from '../overlays/askForText';
import { Columns } from '../screen/Columns';
import { EmptyState } from '../states/EmptyState';
import { NotLoaded } from '../states/NotLoaded';
import { FeedSectionSkeleton } from '../states/FeedPostSkeleton';
import { OldDataLine } from '../states/OldDataLine';
import { PostFrame } from './PostFrame';

/** What waits for a moderator: new posts, those with a new caption, and those that somebody has reported. */
export function ModerationQueue({ posts, count }: { posts: Loaded<FeedPost[]>; count: number }) {
  const { data, oldSince } = posts;
  if (!data) return <NotLoaded {...posts} placeholder={<FeedSectionSkeleton />} />;
  // An empty list can be old too, so the line about old data stands above the message here as
  // well.
  if (data.length === 0) {
    return (
      <>
        <OldDataLine since={oldSince} />
        <EmptyState icon="checkmark-circle" title="All caught up" message="No posts waiting for review." />
      </>
    );
  }
  // The heading uses `count` from the caller, not `data.length`, so the two can differ. The key
  // joins id and revision: a post that comes back with a new revision gets a fresh card with fresh
  // state.
  return (
    <>
      <OldDataLine since={oldSince} />
      <Text capitals size="label" weight="semiBold" color="textSecondary">
        {`${countOf(count, 'post')} pending review`}
      </Text>
      <Columns most={2}>
        {data.map((post) => (
          <PendingPost key={`${post.id} ${post.revision}`} post={post} />
        ))}
      </Columns>
    </>
  );
}

function PendingPost({ post }: { post: FeedPost }) {
  const moderatorId = useAuth().user?.chatUserId;
  const { isSending, run } = useSending();

  /** False if the decision failed and the moderator may try it again. */
  async function decide(action: 'approve' | 'reject', reason?: string): Promise<boolean> {
    // Set in `explain`, because the result of `run` alone doesn't tell a refusal from another
    // failure.
    let isRefused = false;
    // Without a moderator's id the action gives false and `moderatePost` isn't called.
    const isDone = await run(
      async () => (moderatorId ? moderatePost(moderatorId, post, action, reason) : false),
      {
        explain(error) {
          isRefused = error instanceof PostRefusal;
          return {
            title: 'Error',
            message: `Failed to ${action}: ${explainError(error, 'Please try again.')}`,
          };
        },
      },
    );
    // A refusal counts as settled, since the same decision shouldn't be offered again. A lost
    // connection leaves both flags false, so the caller may retry.
    return isDone || isRefused;
  }

  // Calls itself after a failure, with the text of the last try as `text`, so the moderator
  // doesn't have to type it again.
  async function reject(text?: string): Promise<void> {
    const reason = await askForText({
      title: 'Reject Post',
      message: 'Optionally provide a reason (the author will see this).',
      placeholder: 'Reason (optional)',
      confirmLabel: 'Reject',
      multiline: true,
      isOptional: true,
      text,
      draftKey: `rejection of ${post.id}`,
    });
    // Null ends the matter without a decision. An empty text still rejects, as the reason is
    // optional. The trimmed reason is sent, but the question reopens with the text as it was
    // typed.
    if (reason !== null && !(await decide('reject', reason.trim()))) await reject(reason);
  }

  return (
    <PostFrame post={post} when={formatLogTimestamp24(post.createdAt)}>
      <Column gap="sm" padX="md">
        {post.reports.map(({ reason, details }, index) => (
          <IconText key={index} icon="flag-outline" iconColor="alert">
            {`${reason === 'removal_request' ? 'Removal requested' : 'Reported'}${details ? `: ${details}` : ''}`}
          </IconText>
        ))}
        <Row wrap gap="sm">
          <TextRoom>
            <Button
              kind="destructive"
              icon="close"
              label="Reject"
              disabled={isSending}
              onPress={() => void reject()}
            />
          </TextRoom>
          <TextRoom>
            <Button
              kind="go"
              icon="checkmark"
              label="Approve"
              busy={isSending}
              onPress={() => void decide('approve')}
            />
          </TextRoom>
        </Row>
      </Column>
    </PostFrame>
  );
}
