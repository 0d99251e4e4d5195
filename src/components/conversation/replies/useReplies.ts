import { useEffect, useMemo, useState } from 'react';

import { listReplies } from '@/api/chat/messages';
import { watchDeliveries } from '@/api/chat/store/deliveries';
import { getHeldMessages } from '@/api/chat/store/held';
import { isUnsent } from '@/api/chat/store/mergeMessages';
import { getCachedMessages } from '@/api/chat/store/messages';
import type { ChatMessage } from '@/api/chat/types';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { AccountId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';

const repliesTo = (threadId: string, parentId: string): Read<ChatMessage[]> => ({
  name: ['messages', parentId, 'replies'],
  load: () => listReplies(parentId),
  follows: [{ table: 'messages', filter: `thread_id=eq.${threadId}` }],
});

/** The replies to a message, the oldest first. Those that wait on this phone come last. */
export function useReplies(threadId: string, parentId: string, reader: AccountId) {
  const { data: listed, ...loaded } = useLoaded(repliesTo(threadId, parentId));
  const [stored, setStored] = useState<ChatMessage[]>([]);
  /** The replies that were sent from this phone since the panel opened, each in its latest state. */
  const [written, setWritten] = useState<ChatMessage[]>([]);

  useEffect(() => {
    let isWanted = true;
    const isReply = ({ replyTo }: ChatMessage) => replyTo?.id === parentId;
    void Promise.all([getHeldMessages(reader, threadId), getCachedMessages(threadId).catch(() => [])]).then(
      (messages) => isWanted && setStored(messages.flat().filter(isReply)),
    );
    const stop = watchDeliveries((delivery) => {
      if (delivery.kind !== 'message' || !isReply(delivery.message)) return;
      setWritten((before) => [...before.filter(({ id }) => id !== delivery.message.id), delivery.message]);
    });
    return () => {
      isWanted = false;
      stop();
    };
  }, [threadId, parentId, reader]);

  const replies = useMemo(() => joinReplies(listed, stored, written), [listed, stored, written]);
  return {
    ...loaded,
    replies,
    isLoading: !listed && !loaded.failed && replies.length === 0,
    add: (reply: ChatMessage) => setWritten((before) => [...before, reply]),
  };
}

/**
 * Joins the server's replies with those on the phone. If both have a reply, the server's version counts. Once the server has
 * listed its replies, the phone adds only those that aren't sent yet or were written since the panel opened.
 */
export function joinReplies(
  listed: ChatMessage[] | undefined,
  stored: ChatMessage[],
  written: ChatMessage[],
): ChatMessage[] {
  const known = new Map<string, ChatMessage>();
  const onPhone = new Map([...stored, ...written].map((reply) => [reply.id, reply]));
  const isWritten = new Set(written.map(({ id }) => id));
  for (const reply of onPhone.values()) {
    if (!listed || isUnsent(reply) || isWritten.has(reply.id)) known.set(reply.id, reply);
  }
  for (const reply of listed ?? []) known.set(reply.id, reply);
  return [...known.values()].sort(
    (one, other) =>
      Number(isUnsent(one)) - Number(isUnsent(other)) ||
      Date.parse(one.createdDate) - Date.parse(other.createdDate),
  );
}
