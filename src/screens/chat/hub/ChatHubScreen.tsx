/*
 * Draws the start page of the chat from two sources: the threads of useShownThreads and the SMS
 * channels of useChatTab. Threads are split by type for the tiles and sections, while the two
 * strips mix both sources by turning each channel into a thread. The tiles show even before the
 * threads have loaded, just without their numbers. The empty state needs loaded threads with none
 * in them and no visible channel either. Presses lead on to a section, a hub or a single
 * conversation.
 */
import {
  GROUP_KINDS,
  isOfKind,
  latestFirst,
  sortChannelThreads,
  sortThreads,
  unreadMessages,
  unreadThreads,
} from '@/api/chat/threadLists';
import type { ChatThread } from '@/api/chat/types';
import { Row } from '@/components/basics/Box';
import { RowGroup } from '@/components/lists/RowGroup';
import { Strip, STRIP_GAP } from '@/components/lists/Strip';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import { KINDS } from '../lists/sections';
import { ThreadListItem } from '../lists/ThreadListItem';
import { useShownThreads } from '../lists/useShownThreads';
import type { ChatTabRoutes } from '../routes';
import { useOpenThread } from '../useOpenThread';

import { CategoryTile } from './CategoryTile';
import { HubSection } from './HubSection';
import { channelOfThread, SmsChannelRow, threadOfChannel } from './smsChannels';
import { SubtypeRow } from './SubtypeRow';
import { RecentChip, ThreadCarouselCard, useCardWidth } from './ThreadCards';

/**
 * Applies to each strip by itself, so up to 12 recent and 12 unread conversations can show at
 * once.
 */
const MAX_IN_STRIP = 12;
/**
 * Limits the rows of SMS channels, channels and direct messages; "See all" leads to the rest. The
 * groups section isn't cut, as it has one row for each kind and not for each group.
 */
const MAX_IN_SECTION = 3;

type ChatHubProps = ScreenProps<ChatTabRoutes, 'ChatHub'>;

/** All conversations at a glance. */
export function ChatHubScreen({ navigation }: ChatHubProps) {
  const loaded = useShownThreads();
  const { data: threads } = loaded;
  // The same hook sets the width of the cards themselves, so the strip's snap interval, this width
  // plus the gap, keeps in step with them when the text is scaled.
  const cardWidth = useCardWidth();
  const open = useOpenThread();
  const openSection = (section: ChatThread['type']) => navigation.navigate('ChatSection', { section });
  const openGroups = () => navigation.navigate('GroupsHub');
  // Undefined channels become an empty list, so below "not loaded yet" looks the same as "none".
  // The unread total has no such default: while undefined, its tile shows no number.
  const { showSmsTab, visibleSmsChannels = [], smsUnreadTotal } = useChatTab();
  const openTexts = () => navigation.navigate('SmsHub');
  // Texts share the route of the other sections, and the tag tells which channel to show.
  const openChannel = (channelTag: string) =>
    navigation.navigate('ChatSection', { section: 'sms', channelTag });

  // Gives an empty list while the threads are missing, which keeps the sections hidden. Code that
  // must tell "missing" from "empty" has to look at threads itself.
  const ofType = (type: ChatThread['type']) => threads?.filter((thread) => thread.type === type) ?? [];
  const [direct, channels, groups] = [ofType('dms'), ofType('channels'), ofType('events')];
  // Feeds both the Groups tile and the rows of the groups section. Kinds without members stay in
  // here and are dropped only where the rows are drawn.
  const kinds = GROUP_KINDS.map((kind) => ({
    kind,
    members: groups.filter((thread) => isOfKind(thread, kind)),
  }));
  // Passes undefined on until the threads are there. A plain 0 would make the tile claim that
  // nothing is unread while that isn't known yet.
  const countOf = (counted: ChatThread[]) => threads && unreadMessages(counted);
  // Channels are turned into threads first, so that one sort can place texts and chats in a common
  // order.
  const all = latestFirst([...(threads ?? []), ...visibleSmsChannels.map(threadOfChannel)]);
  const recent = all.slice(0, MAX_IN_STRIP);
  // Taken from all and not from recent, so an unread conversation that is older than the 12 latest
  // can still show.
  const unread = unreadThreads(all).slice(0, MAX_IN_STRIP);
  // The strips hold real threads and converted channels side by side. A tag from channelOfThread
  // marks the latter, which must open as an SMS section, since they aren't threads that open could
  // show.
  function openFromStrip(thread: ChatThread) {
    const channelTag = channelOfThread(thread);
    if (channelTag) openChannel(channelTag);
    else open(thread);
  }

  return (
    <Screen {...loaded} maxWidth={FRAME_WIDTHS.wide}>
      <Row wrap gap="sm">
        <CategoryTile
          icon="chatbubble-ellipses"
          label="DMs"
          unreadCount={countOf(direct)}
          onPress={() => openSection('dms')}
        />
        <CategoryTile
          icon="people"
          label="Groups"
          unreadCount={countOf(kinds.flatMap(({ members }) => members))}
          onPress={openGroups}
        />
        <CategoryTile
          icon="megaphone"
          label="Channels"
          unreadCount={countOf(channels)}
          onPress={() => openSection('channels')}
        />
        {showSmsTab && (
          <CategoryTile icon="chatbox" label="SMS" unreadCount={smsUnreadTotal} onPress={openTexts} />
        )}
      </Row>
      {!threads && <NotLoaded {...loaded} />}
      {threads?.length === 0 && visibleSmsChannels.length === 0 && (
        <EmptyState
          icon="chatbubbles-outline"
          title="No conversations yet"
          message="Use chat to message teammates directly, join group conversations, or stay connected through team channels"
        />
      )}

      {recent.length > 0 && (
        <HubSection title="Recent">
          <Strip>
            {recent.map((thread) => (
              <RecentChip key={thread.id} item={thread} onPress={openFromStrip} />
            ))}
          </Strip>
        </HubSection>
      )}
      {unread.length > 0 && (
        <HubSection title="Unread">
          <Strip snapToInterval={cardWidth + STRIP_GAP} decelerationRate="fast">
            {unread.map((thread) => (
              <ThreadCarouselCard key={thread.id} item={thread} onPress={openFromStrip} />
            ))}
          </Strip>
        </HubSection>
      )}

      <Columns>
        {visibleSmsChannels.length > 0 && (
          <HubSection title="SMS Groups" onSeeAll={openTexts}>
            <RowGroup>
              {visibleSmsChannels.slice(0, MAX_IN_SECTION).map((channel) => (
                <SmsChannelRow key={channel.tag} channel={channel} onPress={openChannel} />
              ))}
            </RowGroup>
          </HubSection>
        )}
        {channels.length > 0 && (
          <HubSection title="Channels" onSeeAll={() => openSection('channels')}>
            <TopThreads threads={sortChannelThreads(channels)} onPress={open} />
          </HubSection>
        )}
        {groups.length > 0 && (
          <HubSection title="Groups" onSeeAll={openGroups}>
            <RowGroup>
              {kinds
                .filter(({ members }) => members.length > 0)
                .map(({ kind, members }) => (
                  <SubtypeRow
                    key={kind}
                    icon={KINDS[kind].icon}
                    label={KINDS[kind].title}
                    unread={unreadThreads(members).length}
                    total={members.length}
                    onPress={() => navigation.navigate('ChatSection', { section: 'events', groupType: kind })}
                  />
                ))}
            </RowGroup>
          </HubSection>
        )}
        {direct.length > 0 && (
          <HubSection title="Direct Messages" onSeeAll={() => openSection('dms')}>
            <TopThreads threads={sortThreads(direct)} onPress={open} />
          </HubSection>
        )}
      </Columns>
    </Screen>
  );
}

interface TopThreadsProps {
  threads: ChatThread[];
  onPress: (thread: ChatThread) => void;
}

/**
 * Cuts the list but doesn't sort it, so callers must pass the threads in their final order. Out of
 * ten sorted threads, the first three show.
 */
function TopThreads({ threads, onPress }: TopThreadsProps) {
  return (
    <RowGroup>
      {threads.slice(0, MAX_IN_SECTION).map((thread) => (
        <ThreadListItem key={thread.id} item={thread} onPress={onPress} />
      ))}
    </RowGroup>
  );
}
