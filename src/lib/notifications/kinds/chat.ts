/*
 * Leads taps on chat notifications to a chart, a conversation or the chat tab, and words the
 * toasts for messages and reactions. A tap in general goes through openThread, while the toasts
 * name their own target through conversationOf. Where that gives undefined, buildToastContent
 * falls back on openThread.
 */
import { shorten } from '@/lib/text/shorten';

import { openChartChat } from './charts';
import { kinds, type Opening, type Target } from './kind';

const MAX_CHAT_TEXT_LENGTH = 100;

const THREAD = ['threadId', 'threadName', 'threadType', 'threadIcon', 'chartId', 'messageId'] as const;
type Thread = Partial<Record<(typeof THREAD)[number], string>>;

const chat = { category: 'chat', icon: 'chatbubble', tier: 'muted', choice: null } as const;

export const chatKinds = kinds({
  chat: { ...chat, fields: THREAD, open: openThread },
  chat_message: {
    ...chat,
    fields: [...THREAD, 'senderName', 'messageText'],
    open: openThread,
    toast(data) {
      const { senderName, messageText, threadName, threadType, chartId } = data;
      const person = senderName || 'Someone';
      const isToGuardian = threadType === 'chart_guardian';
      // A direct message is badged "DM" whatever the thread's name. An empty or missing name
      // leaves the badge key out, since spreading a falsy value below adds nothing.
      const badge = threadType === 'dm' ? 'DM' : threadName;
      return {
        title: isToGuardian ? `${person} to the guardian` : person,
        body: shorten(messageText || 'Sent a message', MAX_CHAT_TEXT_LENGTH),
        icon: { person },
        ...(badge && !isToGuardian && { badge }),
        opens: conversationOf(data, chartId),
      };
    },
  },
  reaction: {
    ...chat,
    fields: [...THREAD, 'senderName', 'emoji'],
    open: openThread,
    toast(data) {
      const person = data.senderName || 'Someone';
      return {
        title: `${person} reacted`,
        body: `${data.emoji ?? '👍'} to your message`,
        icon: { person },
        opens: conversationOf(data),
      };
    },
  },
  'chat/channel_added': { ...chat, fields: THREAD, open: openThread },
});

function openThread(data: Thread): Opening {
  const { threadId, threadName = 'Chat', threadType = 'dm', threadIcon: icon, chartId, messageId } = data;
  // Without a chartId a chart's thread opens like any other: by its threadId, or else as the chat
  // tab.
  if ((threadType === 'chart' || threadType === 'chart_guardian') && chartId) {
    return openChartChat(chartId, threadType);
  }
  if (!threadId) return { screen: 'ChatTab' };
  const thread = { threadId, threadName, threadType, icon, initialMessageId: messageId };
  return { screen: 'Conversation', params: thread };
}

/**
 * The conversation that a toast opens. A chat with a minor's guardian opens in the patient's chart instead, which says who
 * reads there: nobody must take the guardian for a colleague.
 */
function conversationOf(data: Thread, chartId?: string): Target | undefined {
  const { threadId = '', threadName = '', threadType = 'channel' } = data;
  // Undefined hands the tap to the kind's own open, and so to openChartChat. The check reads
  // data.chartId, not the parameter, so it holds for reactions too, which don't pass one.
  if (threadType === 'chart_guardian' && data.chartId) return undefined;
  const thread = { threadId, threadName, threadType };
  return { screen: 'Conversation', params: { ...thread, ...(chartId && { chartId }) } };
}
