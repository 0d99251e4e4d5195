import { useChat } from '@/contexts/chat/ChatProvider';
import { useShiftsBadge } from '@/contexts/marketplace/useShiftTrading';

import type { TabName } from './tabs';

/** How much waits behind each tab: every feature that counts something adds it here. */
export function useTabBadges(): Partial<Record<TabName, number>> {
  const { unreadTotal } = useChat();
  return { ChatTab: unreadTotal, ShiftsTab: useShiftsBadge() };
}
