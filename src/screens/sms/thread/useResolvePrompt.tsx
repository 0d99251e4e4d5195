/*
 * Holds back navigation away from a conversation once the user has replied and it isn't resolved,
 * and asks first. The blocked action is stored, then dispatched again after either answer.
 */
import { useNavigation, usePreventRemove } from '@react-navigation/native';
import { useRef, useState } from 'react';

import type { CommunicationLog } from '@/api/texting/logs';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { RisingSheet } from '@/components/overlays/RisingSheet';

import { isUndelivered } from './textMessages';

/**
 * Asks a user who has replied and leaves the conversation whether to mark it as resolved. A reply that wasn't delivered
 * doesn't count. `noteReply` takes the key under which a reply was sent.
 */
export function useResolvePrompt(
  logs: readonly CommunicationLog[],
  isResolved: boolean,
  resolve: () => Promise<boolean>,
) {
  const navigation = useNavigation();
  const [replies, setReplies] = useState<readonly string[]>([]);
  // Keys of undelivered logs. A reply whose log hasn't loaded yet isn't among them, so it counts.
  const lost = new Set(logs.filter(isUndelivered).map(({ idempotencyKey }) => idempotencyKey));
  const hasReplied = replies.some((key) => !lost.has(key));
  const [isAsking, setAsking] = useState(false);
  // Closes the prompt if the last counted reply turns out to be undelivered. The `isAsking` check
  // keeps this update during render from looping.
  if (isAsking && !hasReplied) setAsking(false);
  // A ref, because `answer` sets it and dispatches before the next render. The guard then runs
  // again and must already see true.
  const isFree = useRef(false);
  const leave = useRef(() => {});

  usePreventRemove(hasReplied && !isResolved, ({ data: { action } }) => {
    const go = () => navigation.dispatch(action);
    if (isFree.current) return go();
    leave.current = go;
    setAsking(true);
  });

  // Closing the sheet counts as 'Leave Open'. Leaving doesn't wait for `resolve`.
  function answer(isDone: boolean) {
    setAsking(false);
    if (isDone) void resolve();
    isFree.current = true;
    leave.current();
  }

  const prompt = (
    <RisingSheet visible={isAsking} onClose={() => answer(false)}>
      <Column pad="md" gap="md">
        <Text size="heading" weight="semiBold" align="center" heading={2}>
          Mark as resolved?
        </Text>
        <Text color="textSecondary" align="center">
          You replied to this conversation. Would you like to mark it as resolved?
        </Text>
        <Button kind="go" label="Resolve" onPress={() => answer(true)} />
        <Button kind="secondary" label="Leave Open" onPress={() => answer(false)} />
      </Column>
    </RisingSheet>
  );
  return { prompt, noteReply: (key: string) => setReplies((before) => [...before, key]) };
}
