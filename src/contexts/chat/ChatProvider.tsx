import {
  createContext,
  useContext,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
  type ReactNode,
} from 'react';

import { hiddenMessages } from '@/api/chat/threadLists';
import type { AccountId } from '@/lib/ids';
import { useStore } from '@/lib/state/store';
import { watchAppReturn } from '@/services/appReturn';
import { stillStands } from '@/services/data/live';
import { showUnreadOnIcon } from '@/services/push/devicePush';

import { useAuth } from '../session/AuthProvider';
import { useMayChange } from '../session/ImpersonationProvider';
import { setUnreadCount, useUnreadCount } from '../shell/useUnreadNotifications';

import { createChats, type ChatState } from './chats';
import { useOutbox } from './useOutbox';

export type { RealtimeMessageEvent } from './messageFeed';

export interface ChatContextValue extends ChatState, Readonly<ReturnType<typeof createChats>['operations']> {
  /** Always empty: new messages reach the screens through `addRealtimeListener`. */
  onRealtimeMessage?: undefined;
  appNotificationUnread: number;
  setAppNotificationUnread(count: number): void;
}

const ChatContext = createContext<ChatContextValue | null>(null);

export function ChatProvider({ children }: { children: ReactNode }) {
  const { isLoading, user, userProfile } = useAuth();
  const mayChange = useMayChange();
  const [chats] = useState(createChats);
  const state = useStore(chats);
  const unreadTotal = Math.max(
    0,
    state.unreadTotal - hiddenMessages(state.threads, userProfile?.levelNumber ?? 0),
  );
  const userId = (user?.chatToken && user.chatUserId) || null;
  const notifications = useUnreadCount(userId);
  const appNotificationUnread = notifications?.count ?? 0;

  useEffect(() => {
    if (!isLoading) chats.follow(userId, mayChange);
  }, [chats, isLoading, userId, mayChange]);
  // After an error the app is drawn anew and creates new chats, so the old ones must stop following.
  useEffect(() => () => chats.follow(null), [chats]);
  useOutbox(mayChange ? userId : null);

  const areThreadsTold = state.threads.length > 0 || !(state.threadsLoading || state.couldNotLoadThreads);
  const isCounted = areThreadsTold && state.threadsOldSince === null && notifications !== null;
  const count = isCounted ? unreadTotal + appNotificationUnread : null;
  useNumberOnIcon(userId, mayChange, count, [state.threads, notifications]);

  const value = useMemo(
    () => ({
      ...state,
      ...chats.operations,
      unreadTotal,
      appNotificationUnread,
      setAppNotificationUnread: setUnreadCount,
    }),
    [state, chats, unreadTotal, appNotificationUnread],
  );
  return <ChatContext value={value}>{children}</ChatContext>;
}

export function useChat(): ChatContextValue {
  const value = useContext(ChatContext);
  if (!value) throw new Error('useChat must be used within ChatProvider');
  return value;
}

/**
 * Shows on the app's icon how much is unread. Pushes bring this number, and nothing else removes it. `count` is null until
 * the server has told it: with a wrong 0, the phone would remove notices that nobody has read. After each return to the app,
 * the server must therefore count everything again, unless the live connection has reported every change. An administrator
 * who sees the app as somebody else keeps their own number.
 */
function useNumberOnIcon(
  userId: AccountId | null,
  isOwn: boolean,
  count: number | null,
  told: readonly unknown[],
): void {
  const [toldBefore, setToldBefore] = useState<readonly unknown[]>([]);
  const [owner, setOwner] = useState({ userId, isOwn });
  if (owner.isOwn !== isOwn || (isOwn && owner.userId !== userId)) {
    setOwner({ userId: isOwn ? userId : owner.userId, isOwn });
    // What has been loaded so far is still about the person before.
    setToldBefore(told);
  }
  const ownerId = owner.userId;
  const shownFor = useRef(ownerId);
  useEffect(() => {
    // The screens also end when the app is swiped away, and its notices must stay then.
    if (shownFor.current && shownFor.current !== ownerId) void showUnreadOnIcon(0).catch(() => {});
    shownFor.current = ownerId;
  }, [ownerId]);
  const expire = useEffectEvent(() => {
    setToldBefore(told);
    void stillStands().then((stands) => stands && setToldBefore([]));
  });
  useEffect(() => watchAppReturn(() => expire()), []);
  const isNew = told.every((part, index) => part !== toldBefore[index]);
  useEffect(() => {
    if (ownerId && isOwn && count !== null && isNew) void showUnreadOnIcon(count).catch(() => {});
  }, [ownerId, isOwn, count, isNew, toldBefore]);
}
