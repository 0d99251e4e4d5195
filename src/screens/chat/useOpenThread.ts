import { useNavigation } from '@react-navigation/native';

import type { ChatThread } from '@/api/chat/types';

import { conversationOf } from './conversationOf';

/** Opens a conversation from a list. One with a patient's guardian opens on the chart, which says who reads it. */
export function useOpenThread(): (thread: ChatThread) => void {
  const { navigate } = useNavigation();
  return (thread) =>
    thread.isWithGuardian && thread.chartId
      ? navigate('ChartDetail', {
          chartId: thread.chartId,
          initialTab: 'chat',
          conversation: 'chart_guardian',
        })
      : navigate('Conversation', conversationOf(thread));
}
