/*
 * Lists the SMS channels the user can see, along with a row of pending texts for global admins.
 * Channels, access and counts come from useChatTab, and the same refresh serves both the screen
 * and the notice shown while the channels are missing. Global admins get the pending row even when
 * there are no channels.
 */
import { useNavigation } from '@react-navigation/native';

import type { SmsChannelSummary } from '@/api/texting/channels';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { AccessDenied } from '@/components/states/AccessDenied';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useAppHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { ChatTabRoutes } from '../routes';

import { SmsChannelRow } from './smsChannels';
import { SubtypeRow } from './SubtypeRow';

/**
 * The lowest level that gets the settings button, itself included. The right to manage groups is
 * needed as well: level 6 without it gets no button.
 */
const MANAGES_FROM = 6;

/** The channels of texts that the user works. Those with unresolved conversations come first. */
export function SmsHubScreen({ navigation }: ScreenProps<ChatTabRoutes, 'SmsHub'>) {
  const { navigate } = useNavigation();
  const { showSmsTab, smsAccessLoading, isGlobalAdmin, pendingSmsCount, ...texts } = useChatTab();
  useAppHeader({
    title: 'SMS Groups',
    back: navigation.goBack,
    action:
      texts.canManageGroups && texts.userLevel >= MANAGES_FROM
        ? {
            icon: 'settings-outline',
            accessibilityLabel: 'Manage SMS groups',
            onPress: () => navigate('AdminGroupList'),
          }
        : null,
  });
  const { visibleSmsChannels: channels, smsChannelsFailed, refreshSmsChannels } = texts;
  // Waits for the access check, or users with access would briefly be told that they have none.
  // The return has to stay below the hooks, which React needs to run in the same order on every
  // render.
  if (!showSmsTab && !smsAccessLoading) return <AccessDenied feature="SMS" />;

  return (
    <Screen refresh={refreshSmsChannels}>
      {!channels && <NotLoaded failed={smsChannelsFailed} refresh={refreshSmsChannels} />}
      {channels?.length === 0 && (
        <EmptyState
          icon="megaphone-outline"
          title="No channels"
          message="Global and regional channels appear here"
        />
      )}
      {channels && (channels.length > 0 || isGlobalAdmin) && (
        <RowGroup>
          {isGlobalAdmin && (
            <SubtypeRow
              icon="hourglass-outline"
              label="Pending"
              unread={pendingSmsCount}
              subtitle={pendingSmsCount > 0 ? `${pendingSmsCount} waiting for a team` : 'All clear'}
              onPress={() => navigation.navigate('SmsInbox', { showsPending: true })}
            />
          )}
          {inOrder(channels).map((channel) => (
            <SmsChannelRow
              key={channel.tag}
              channel={channel}
              onPress={(channelTag) => navigation.navigate('ChatSection', { section: 'sms', channelTag })}
            />
          ))}
        </RowGroup>
      )}
    </Screen>
  );
}

/**
 * Sorts a copy, as sort works in place and the list belongs to the context. The keys are
 * unresolved or not, then the latest message, then the tag, which keeps the order steady between
 * equals.
 */
function inOrder(channels: SmsChannelSummary[]): SmsChannelSummary[] {
  // Gives 1 or 0 and not the count itself: a channel with 9 unresolved conversations doesn't
  // outrank one with 1, and time decides between them.
  const newsOf = ({ unresolvedCount }: SmsChannelSummary) => Number(unresolvedCount > 0);
  // A channel without messages gets 0, which puts it behind those with recent ones in its half of
  // the list.
  const timeOf = ({ lastMessageAt }: SmsChannelSummary) => (lastMessageAt ? Date.parse(lastMessageAt) : 0);
  return [...channels].sort(
    (one, other) =>
      newsOf(other) - newsOf(one) || timeOf(other) - timeOf(one) || one.tag.localeCompare(other.tag),
  );
}
