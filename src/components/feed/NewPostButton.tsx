/*
 * Shows a button that opens the form for a new post, but only to users whose level is at least
 * `READER_LEVEL`.
 */
import { useState } from 'react';

import { READER_LEVEL } from '@/api/feed/posts';
import { useAuth } from '@/contexts/session/AuthProvider';

import { IconButton } from '../basics/IconButton';
import { CreatePostModal } from './CreatePostModal';

/** Staff post from the home page's header. */
export function NewPostButton() {
  const [isOpen, setOpen] = useState(false);
  // A profile that is missing counts as level 0.
  const level = useAuth().userProfile?.levelNumber ?? 0;
  if (level < READER_LEVEL) return null;
  return (
    <>
      <IconButton icon="add" label="New Post" background="surface" onPress={() => setOpen(true)} />
      <CreatePostModal visible={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}
