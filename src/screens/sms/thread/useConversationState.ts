import { conversationState } from '@/api/texting/marks';
import { useLoaded } from '@/contexts/data/useLoaded';

const OPEN = { resolvedAt: null, snoozedUntil: null };

/** Whether the team is done with a conversation, or has put it off. */
export function useConversationState(channelTag: string, phone: string) {
  return useLoaded(conversationState(channelTag, phone)).data ?? OPEN;
}
