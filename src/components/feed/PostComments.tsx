/*
 * Lists a post's comments page by page and sends new ones. `usePages` supplies the list and
 * `loadMore`, which the user can call with a button. After the user's own comment is stored,
 * `isAtEnd` makes an effect call `loadMore` as well, because the new comment stands last and may
 * lie beyond what is loaded.
 */
import { useEffect, useEffectEvent, useState } from 'react';

import { addComment, comments, type FeedPost } from '@/api/feed/posts';
import { usePages } from '@/contexts/data/usePages';
import { useAuth } from '@/contexts/session/AuthProvider';

import { Avatar } from '../basics/Avatar';
import { Column, Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { TextButton } from '../basics/TextButton';
import { FramedTextField } from '../fields/TextField';
import { useSave } from '../forms/useSave';
import { NotLoaded } from '../states/NotLoaded';

/** The comments on a post, the oldest first, and a field to add one. */
export function PostComments({ post }: { post: FeedPost }) {
  const { user } = useAuth();
  const loaded = usePages(comments(post.id));
  const { data, oldSince, loadMore, isLoadingMore } = loaded;
  const [text, setText] = useState('');
  // True once the user has commented. Their comment is the last one, so all pages up to it are loaded.
  const [isAtEnd, setAtEnd] = useState(false);
  // Lets the effect call the newest `loadMore` without listing it as a dependency; otherwise a new
  // function on a later render would run the effect again.
  const goOn = useEffectEvent(() => loadMore?.());
  // While the data is old, nothing is loaded automatically. When `oldSince` clears, this turns
  // true and the effect runs.
  const hasMore = isAtEnd && !oldSince && loadMore !== undefined;
  useEffect(() => {
    if (hasMore) goOn();
  }, [hasMore]);
  const { save, isSending } = useSave(
    async (id) => {
      // Leaves before `setText`, so the typed words stay in the field.
      if (!user?.chatUserId) return false;
      // The next two steps wait for this one. If it throws, the text isn't cleared and `isAtEnd`
      // stays as it was.
      await addComment(user.chatUserId, post, text, id, user.firstName);
      setText('');
      setAtEnd(true);
    },
    {
      entry: [text, setText],
      hasChanges: false,
      draftKey: `comment on ${post.id}`,
      isNew: true,
      failureTitle: 'Error',
      failureMessage: 'Failed to post comment. Please try again.',
    },
  );
  return (
    <Column gap="sm" padX="md">
      {data ? (
        data.map(({ id, authorName, authorAvatar, text: said }) => (
          <Row key={id} gap="sm" align="start" accessible>
            <Avatar name={authorName} photo={authorAvatar} size={28} />
            <Text fill>
              <Text weight="bold">{authorName}</Text> {said}
            </Text>
          </Row>
        ))
      ) : (
        <NotLoaded {...loaded} />
      )}
      {loadMore && <TextButton label="More comments" disabled={isLoadingMore} onPress={loadMore} />}
      <Row gap="sm">
        <FramedTextField
          accessibilityLabel="Write a comment..."
          placeholder="Write a comment..."
          multiline
          maxLength={2000}
          value={text}
          editable={!isSending}
          onChangeText={setText}
          style={{ flex: 1, minWidth: 0 }}
        />
        <IconButton
          icon="send"
          label="Send comment"
          disabled={isSending || !text.trim()}
          onPress={() => void save()}
        />
      </Row>
    </Column>
  );
}
