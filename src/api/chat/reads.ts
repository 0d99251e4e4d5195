import type { AccountId } from '../../lib/ids';
import type { Read } from '../../services/data/reads';

import { getChannelDetails } from './channels';
import { fetchEventChats } from './eventChats';
import { getPinnedMessages } from './pinnedMessages';
import { fetchArchivedThreads } from './threads';
import type { ChannelDetails, ChatThread, EventChatSummary, PinnedMessage } from './types';

export const archivedThreads = (userId: AccountId, userLevel: number): Read<ChatThread[]> => ({
  name: ['threads', userId, 'archived', userLevel],
  load: () => fetchArchivedThreads(userId, userLevel),
});

export const channelDetails = (threadId: string): Read<ChannelDetails | null> => ({
  name: ['threads', threadId, 'details'],
  load: () => getChannelDetails(threadId),
});

export const eventChats = (eventId: string): Read<EventChatSummary[]> => ({
  name: ['threads', eventId, 'event chats'],
  load: () => fetchEventChats(eventId),
  follows: [{ table: 'messages', event: 'INSERT' }],
});

export const pinnedMessages = (threadId: string): Read<PinnedMessage[]> => ({
  name: ['threads', threadId, 'pinned'],
  load: () => getPinnedMessages(threadId),
});
