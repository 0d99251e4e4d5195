import { createContext, useContext, useEffect, useMemo, useState, type ReactNode } from 'react';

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

const ChatTabContext = createContext({ known: NOTHING_KNOWN, ask() {} });

export function ChatTabProvider({ children }: { children: ReactNode }) {
  const { isLoading, userProfile } = useAuth();
  const userLevel = userProfile?.levelNumber ?? 0;
  const [isAsked, setAsked] = useState(false);
  const { isGlobalAdmin, canManageGroups, loading, refresh } = useSmsAccess(userLevel, isAsked);
  const smsAccessLoading = loading || isLoading || !isAsked;
  const value = useMemo(
    () => ({
      known: { userLevel, isGlobalAdmin, canManageGroups, smsAccessLoading, refreshSmsAccess: refresh },
      ask: () => setAsked(true),
    }),
    [userLevel, isGlobalAdmin, canManageGroups, smsAccessLoading, refresh],
  );
  return <ChatTabContext value={value}>{children}</ChatTabContext>;
}

/** Outside the provider nothing is known yet. The server is asked once a screen wants to know. */
export function useChatTab(): ChatTabContextValue {
  const { known, ask } = useContext(ChatTabContext);
  useEffect(ask, [ask]);
  return known;
}
