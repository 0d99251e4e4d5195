import { createContext, useContext, useMemo, type ReactNode } from 'react';

import { useAuth } from '../session/AuthProvider';

import { useSmsAccess } from './useSmsAccess';

/** What the tab "Comms" and the screens about the office's teams know of the signed-in user. */
export interface ChatTabContextValue {
  /** 0 until the profile is known. */
  userLevel: number;
  isGlobalAdmin: boolean;
  canManageGroups: boolean;
  smsAccessLoading: boolean;
  refreshSmsAccess(): Promise<void>;
}

const NOTHING_KNOWN: ChatTabContextValue = {
  userLevel: 0,
  isGlobalAdmin: false,
  canManageGroups: false,
  smsAccessLoading: true,
  refreshSmsAccess: async () => {},
};

const ChatTabContext = createContext(NOTHING_KNOWN);

export function ChatTabProvider({ children }: { children: ReactNode }) {
  const { isLoading, userProfile } = useAuth();
  const userLevel = userProfile?.levelNumber ?? 0;
  const { isGlobalAdmin, canManageGroups, loading, refresh } = useSmsAccess(userLevel);
  const smsAccessLoading = loading || isLoading;
  const value = useMemo(
    () => ({ userLevel, isGlobalAdmin, canManageGroups, smsAccessLoading, refreshSmsAccess: refresh }),
    [userLevel, isGlobalAdmin, canManageGroups, smsAccessLoading, refresh],
  );
  return <ChatTabContext value={value}>{children}</ChatTabContext>;
}

/** Outside the provider nothing is known yet. */
export function useChatTab(): ChatTabContextValue {
  return useContext(ChatTabContext);
}
