import { useMemo } from 'react';

import { blankMessage } from '@/api/chat/blankMessage';
import { findMessage } from '@/api/chat/messages';
import type { ChatMessage } from '@/api/chat/types';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { Read } from '@/services/data/reads';

const oneMessage = (id: string): Read<ChatMessage | null> => ({
  name: ['messages', id],
  load: () => findMessage(id),
});

/** The message whose replies are looked at. It may be older than those on the screen. */
export function useParentMessage(
  threadId: string,
  id: string | null,
  messages: ChatMessage[],
): ChatMessage | null {
  const shown = messages.find((message) => message.id === id);
  const { data: fetched } = useLoaded(id && !shown ? oneMessage(id) : null);
  const placeholder = useMemo(
    () => (id ? blankMessage({ id, threadId, senderName: 'Loading...' }) : null),
    [threadId, id],
  );
  return shown ?? fetched ?? placeholder;
}
