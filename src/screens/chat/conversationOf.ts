import type { ChatThread } from '@/api/chat/types';

import type { ChatRoutes } from './routes';

/** The thread's type, in the words of the conversation's screen. */
export function typeOf({ type }: Pick<ChatThread, 'type'>): 'dm' | 'channel' | 'event' {
  return ({ dms: 'dm', channels: 'channel', events: 'event' } as const)[type];
}

/** What the lists know of a thread, so that its conversation opens with it. */
export function conversationOf(thread: ChatThread): ChatRoutes['Conversation'] {
  return {
    threadId: thread.id,
    threadName: thread.name,
    threadType: typeOf(thread),
    channelType: thread.channelType,
    icon: thread.icon,
    isStarred: thread.isStarred,
    isPinned: thread.isPinned,
    memberCount: thread.memberCount,
    chartId: thread.chartId,
    chartPatientInitials: thread.chartPatientInitials,
    chartPatientAge: thread.chartPatientAge,
    chartPatientSex: thread.chartPatientSex,
    chartChiefComplaint: thread.chartChiefComplaint,
    chartEventName: thread.chartEventName,
  };
}
