import type { ChatThread } from '@/api/chat/types';

import { useChat } from './ChatProvider';

/** The conversation with a minor's guardian, as soon as there is one and until the patient leaves. */
export function useGuardianThread(chartId: string): ChatThread | undefined {
  return useChat().threads.find((thread) => thread.isWithGuardian && thread.chartId === chartId);
}
