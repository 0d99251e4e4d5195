import { useState } from 'react';

import { markChannelRead, smsChannels } from '@/api/texting/channels';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import { AccessDenied } from '@/components/states/AccessDenied';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { ConversationList } from '@/components/texting/ConversationList';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { withCount } from '@/lib/text/countOf';
import { changed } from '@/services/data/reads';

import type { SmsRoutes } from '../routes';

import { PendingTexts } from './PendingTexts';

/** The key of the tab for unassigned texts, which isn't a channel. */
const PENDING = '__pending__';

/**
 * The office's texts, with a tab for each channel that the user may read, and one for unassigned texts if they may assign
 * them.
 */
export function SmsInboxScreen({ route, navigation }: ScreenProps<SmsRoutes, 'SmsInbox'>) {
  const {
    isGlobalAdmin,
    showSmsTab,
    smsAccessLoading,
    visibleSmsChannels: channels,
    ...texts
  } = useChatTab();
  const userId = useAuth().user?.chatUserId;
  const [chosen, setChosen] = useState(route.params?.showsPending ? PENDING : null);
  const tab = chosen ?? channels?.[0]?.tag;
  if (!showSmsTab && !smsAccessLoading) {
    return <AccessDenied feature="SMS" message="You do not have permission to access SMS." />;
  }

  function choose(key: string) {
    setChosen(key);
    if (key === PENDING || !userId) return;
    markChannelRead(userId, key).then(
      () => changed(...smsChannels.name),
      (error: Error) => console.warn('[SMS] Failed to mark channel read:', error.message),
    );
  }

  const tabs = (channels ?? []).map(({ tag, label, unreadCount }) => ({
    key: tag,
    label: withCount(label, unreadCount),
  }));
  if (isGlobalAdmin) tabs.push({ key: PENDING, label: withCount('Pending', texts.pendingSmsCount) });

  return (
    <Screen
      scroll={false}
      header={
        <>
          <ScreenHeader title="Communications" onBack={navigation.goBack} />
          {tabs.length > 0 && <TabSelector tabs={tabs} activeTab={tab ?? ''} onTabPress={choose} />}
        </>
      }
    >
      {tab === PENDING ? (
        <PendingTexts />
      ) : tab ? (
        <ConversationList key={tab} channelTag={tab} />
      ) : channels ? (
        <EmptyState
          icon="people-outline"
          title="No channels"
          message="You're not a member of any SMS channels. Contact an admin to get access."
        />
      ) : (
        <NotLoaded failed={texts.smsChannelsFailed} refresh={texts.refreshSmsChannels} />
      )}
    </Screen>
  );
}
