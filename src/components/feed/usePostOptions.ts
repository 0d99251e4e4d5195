/*
 * Builds the function that opens a post's menu, with entries that depend on whether the user wrote
 * the post and on their level. Entries that need a text share `ask`, which puts the question, runs
 * the action and reports the outcome. Clearing tags runs at once, and deleting asks for
 * confirmation first. The menu doesn't open without a user id, which the actions behind it rely
 * on.
 */
import {
  deleteOwnPost,
  editOwnPost,
  moderatePost,
  MODERATOR_LEVEL,
  PostRefusal,
  reportPost,
  type FeedPost,
} from '@/api/feed/posts';
import { useAuth } from '@/contexts/session/AuthProvider';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';

import { askForText, type TextQuestion } from '../overlays/askForText';

const MOST_LETTERS = 500;

/**
 * Shows what can be done with a post. If a text couldn't be sent and may be tried again, its question opens again with it.
 */
export function usePostOptions(post: FeedPost) {
  const { user, userProfile } = useAuth();
  const userId = user?.chatUserId;
  const isOwn = post.authorId === userId;
  const isModerator = (userProfile?.levelNumber ?? 0) >= MODERATOR_LEVEL;

  // Asks for a text and hands it, trimmed, to `act` and `success`. After a failure other than a
  // refusal, pressing OK calls this again with the typed text.
  async function ask(
    question: TextQuestion,
    act: (text: string) => Promise<unknown>,
    success: (text: string) => readonly [string, string],
  ): Promise<void> {
    // `question` is spread last, so it can override these defaults and bring back the text of a
    // failed try. The title in the draft key keeps a report and a caption edit on the same post
    // apart.
    const text = await askForText({
      multiline: true,
      isOptional: true,
      maxLength: MOST_LETTERS,
      draftKey: `${question.title} ${post.id}`,
      ...question,
    });
    // Null ends it without an action. An empty text goes on, because the text is optional by
    // default.
    if (text === null) return;
    let isRefused = false;
    await attempt(
      () =>
        act(text.trim()).catch((error: unknown) => {
          // Notes the kind of error, then throws it on, so that `attempt` still treats the action
          // as failed.
          isRefused = error instanceof PostRefusal;
          throw error;
        }),
      {
        failureTitle: 'Error',
        success: () => success(text.trim()),
        // Asked at once, the question would cover what went wrong.
        tell: (title, message) =>
          showAlert(title, message, [
            { text: 'OK', onPress: () => void (!isRefused && ask({ ...question, text }, act, success)) },
          ]),
      },
    );
  }

  // A missing caption and an empty one count as the same: with `caption` null and an empty answer,
  // '' equals '', so the edit is passed as unchanged and the message is "Saved". A changed caption
  // is announced as going to review again. An emptied caption is stored as null.
  const editCaption = () =>
    ask(
      {
        title: 'Edit Caption',
        placeholder: 'Caption (optional)',
        confirmLabel: 'Save',
        text: post.caption ?? '',
      },
      (text) => editOwnPost(post.id, { ...post, caption: text || null }, text !== (post.caption ?? '')),
      (text) =>
        text === (post.caption ?? '')
          ? ['Saved', 'Caption updated.']
          : ['Caption Updated', 'Your post will be re-reviewed before it goes live.'],
    );
  // Passes the caption alone, while `editCaption` spreads the whole post to keep its other fields.
  // The false says that the caption hasn't changed.
  const clearTags = () =>
    attempt(() => editOwnPost(post.id, { caption: post.caption }, false), {
      failureTitle: 'Error',
      success: () => ['Tags Cleared', 'Event and location tags have been removed.'],
    });
  const remove = () =>
    askFirst(
      'Delete Post',
      'Are you sure you want to remove this post? It will no longer be visible to anyone.',
      {
        yes: 'Delete',
        isDestructive: true,
        then: () =>
          attempt(() => deleteOwnPost(post.id), {
            failureTitle: 'Error',
            success: () => ['Post Deleted', 'Your post has been removed.'],
          }),
      },
    );
  // The `!` on `userId` holds because the menu returns early without one. The same goes for both
  // reports below.
  const reject = () =>
    ask(
      { title: 'Reject Post', placeholder: 'Reason for rejection...', confirmLabel: 'Reject' },
      (reason) => moderatePost(userId!, post, 'reject', reason),
      () => ['Post Rejected', 'The post has been removed from the feed.'],
    );
  const report = () =>
    ask(
      { title: 'Report Post', placeholder: 'Tell us what’s wrong (optional)...', confirmLabel: 'Report' },
      (details) => reportPost(userId!, post.id, 'inappropriate', details),
      () => ['Report Submitted', 'Thanks for helping keep the feed safe.'],
    );
  // Goes the same way as a report, but with its own reason, which `ModerationQueue` shows as
  // "Removal requested".
  const requestRemoval = () =>
    ask(
      {
        title: 'Request Removal',
        placeholder: 'Why should this be removed? (optional)...',
        confirmLabel: 'Submit',
      },
      (details) => reportPost(userId!, post.id, 'removal_request', details),
      () => ['Request Submitted', 'A moderator will review your removal request.'],
    );

  // The groups add up. A moderator gets "Reject Post" on any approved post, even their own; on
  // somebody else's it stands before "Report Post" and "Request Removal".
  return () => {
    if (!userId) return;
    showAlert('Post Options', undefined, [
      ...(isOwn
        ? [
            { text: 'Edit Caption', onPress: () => void editCaption() },
            { text: 'Clear Tags', onPress: () => void clearTags() },
            { text: 'Delete Post', style: 'destructive' as const, onPress: remove },
          ]
        : []),
      ...(isModerator && post.status === 'approved'
        ? [{ text: 'Reject Post', style: 'destructive' as const, onPress: () => void reject() }]
        : []),
      ...(isOwn
        ? []
        : [
            { text: 'Report Post', onPress: () => void report() },
            { text: 'Request Removal', onPress: () => void requestRemoval() },
          ]),
      { text: 'Cancel', style: 'cancel' },
    ]);
  };
}
