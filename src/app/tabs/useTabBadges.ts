import { MODERATOR_LEVEL, pendingPostCount } from '@/api/feed/posts';
import { useChat } from '@/contexts/chat/ChatProvider';
import { useChatTabLater } from '@/contexts/chat/ChatTabProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useShiftsBadge } from '@/contexts/marketplace/useShiftTrading';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useOnceShown } from '@/lib/state/useOnceShown';

import type { TabName } from './tabs';

/**
 * The numbers in the badges of the tabs, such as that of unread messages. A feature that counts something for the user adds
 * its count here.
 */
export function useTabBadges(): Partial<Record<TabName, number>> {
  const { unreadTotal } = useChat();
  const { smsUnreadTotal } = useChatTabLater();
  const isModerator = (useAuth().userProfile?.levelNumber ?? 0) >= MODERATOR_LEVEL;
  const { data: postsToReview } = useLoaded(useOnceShown() && isModerator ? pendingPostCount : null);
  return { DashboardTab: postsToReview, ChatTab: unreadTotal + smsUnreadTotal, ShiftsTab: useShiftsBadge() };
}
