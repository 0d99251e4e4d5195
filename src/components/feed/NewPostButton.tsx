import { useState } from 'react';

import { useAuth } from '@/contexts/session/AuthProvider';

import { IconButton } from '../basics/IconButton';
import { CreatePostModal } from './CreatePostModal';

/** Staff post from the home page's header. */
export function NewPostButton() {
  const [isOpen, setOpen] = useState(false);
  const level = useAuth().userProfile?.levelNumber ?? 0;
  if (level < 2) return null;
  return (
    <>
      <IconButton icon="add" label="New Post" background="surface" onPress={() => setOpen(true)} />
      <CreatePostModal visible={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}
