import { createContext, useContext, useEffect, useMemo, useState, type ReactNode } from 'react';

import { hiddenMessages } from '@/api/chat/threadLists';
import type { AccountId } from '@/lib/ids';
import { useStore } from '@/lib/state/store';
import { watchAppReturn } from '@/services/appReturn';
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
  const appNotificationUnread = useUnreadCount(userId);

  useEffect(() => {
    if (!isLoading) chats.follow(userId, mayChange);
  }, [chats, isLoading, userId, mayChange]);
  // After an error the app is drawn anew, with chats of its own.
  useEffect(() => () => chats.follow(null), [chats]);
  useOutbox(mayChange ? userId : null);

  const isCounted = state.threads.length > 0 || !(state.threadsLoading || state.couldNotLoadThreads);
  useNumberOnIcon(userId, isCounted ? unreadTotal + appNotificationUnread : null);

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

/** Pushes bring a number for the app's icon, and nothing else takes it away again. Null while it isn't known. */
function useNumberOnIcon(userId: AccountId | null, count: number | null): void {
  useEffect(() => {
    if (userId) return () => void showUnreadOnIcon(0).catch(() => {});
  }, [userId]);
  useEffect(() => {
    if (!userId || count === null) return;
    const show = () => void showUnreadOnIcon(count).catch(() => {});
    show();
    return watchAppReturn(show);
  }, [userId, count]);
}
