import { createContext, useContext, useEffect, useMemo, useState, type ReactNode } from 'react';

import { smsChannels, type SmsChannelSummary } from '@/api/texting/channels';
import { afterStart } from '@/lib/state/afterStart';

import { useLoadedOverScreens } from '../data/useLoaded';
import { useAuth } from '../session/AuthProvider';
import { useLeftTexts } from '../texting/unsentTexts';

import { useSmsAccess, type SmsAccess } from './useSmsAccess';

/** What the tab "Comms" and the screens about the office's teams know of the signed-in user. */
export interface ChatTabContextValue {
  /** 0 until the profile is known. */
  userLevel: number;
  isGlobalAdmin: boolean;
  canManageGroups: boolean;
  smsAccessLoading: boolean;
  refreshSmsAccess(): Promise<void>;
  /** Whether the user may work any of the office's texting channels. */
  showSmsTab: boolean;
  /** The texting channels that the user works. Undefined until they are loaded. */
  visibleSmsChannels: SmsChannelSummary[] | undefined;
  /** How many conversations in the user's channels wait for their team. */
  smsUnreadTotal: number;
  /** How many phone numbers wait to be given to a team. Only executives are told. */
  pendingSmsCount: number;
  smsChannelsFailed: boolean;
  refreshSmsChannels(): void;
}

const NOTHING_KNOWN: ChatTabContextValue = {
  userLevel: 0,
  isGlobalAdmin: false,
  canManageGroups: false,
  smsAccessLoading: true,
  refreshSmsAccess: async () => {},
  showSmsTab: false,
  visibleSmsChannels: undefined,
  smsUnreadTotal: 0,
  pendingSmsCount: 0,
  smsChannelsFailed: false,
  refreshSmsChannels() {},
};

const ChatTabContext = createContext({ known: NOTHING_KNOWN, ask() {} });

export function ChatTabProvider({ children }: { children: ReactNode }) {
  const { isLoading, userProfile } = useAuth();
  const userLevel = userProfile?.levelNumber ?? 0;
  const [isAsked, setAsked] = useState(false);
  useLeftTexts();
  // The tab bar only counts the texts that wait, which can be loaded after the app's start.
  useEffect(() => afterStart(() => setAsked(true)), []);
  const access = useSmsAccess(userLevel, isAsked);
  const { isGlobalAdmin, canManageGroups, hasAccess, refresh } = access;
  const smsAccessLoading = access.loading || isLoading || !isAsked;
  const showSmsTab = hasAccess && !smsAccessLoading;
  const { data, failed, refresh: refreshChannels } = useLoadedOverScreens(showSmsTab ? smsChannels : null);
  const worked = access.allowedChannels.join();

  const value = useMemo(() => {
    const channels = data?.channels.filter(({ tag }) => isWorked(tag, { isGlobalAdmin, worked }));
    return {
      known: {
        userLevel,
        isGlobalAdmin,
        canManageGroups,
        smsAccessLoading,
        refreshSmsAccess: refresh,
        showSmsTab,
        visibleSmsChannels: channels,
        smsUnreadTotal: channels?.reduce((sum, { unresolvedCount }) => sum + unresolvedCount, 0) ?? 0,
        pendingSmsCount: data?.pendingCount ?? 0,
        smsChannelsFailed: failed,
        refreshSmsChannels: refreshChannels,
      },
      ask: () => setAsked(true),
    };
    // eslint-disable-next-line react-hooks/exhaustive-deps -- `refreshChannels` is made anew each time and does the same
  }, [
    userLevel,
    isGlobalAdmin,
    canManageGroups,
    smsAccessLoading,
    refresh,
    showSmsTab,
    data,
    failed,
    worked,
  ]);
  return <ChatTabContext value={value}>{children}</ChatTabContext>;
}

/** An executive who is on no texting team works all channels. */
function isWorked(
  tag: string,
  { isGlobalAdmin, worked }: Pick<SmsAccess, 'isGlobalAdmin'> & { worked: string },
) {
  return worked === '' ? isGlobalAdmin : worked.split(',').includes(tag);
}

/**
 * For screens that need to know the user's teams and texts now: the server is asked as soon as such a screen shows. Outside
 * the provider, nothing is known.
 */
export function useChatTab(): ChatTabContextValue {
  const { known, ask } = useContext(ChatTabContext);
  useEffect(ask, [ask]);
  return known;
}

/** Like `useChatTab`, for what can wait until the app has started. */
export function useChatTabLater(): ChatTabContextValue {
  return useContext(ChatTabContext).known;
}
