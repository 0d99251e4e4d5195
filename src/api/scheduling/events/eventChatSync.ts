import { messageOf } from '@/lib/text/errorText';
import { getSupabaseEventIdByBubbleId, syncEventChatMembers } from '@/api/chat/eventChats';

/** After a change of who works at an event: its chats follow. It never fails, since the next change does it too. */
export async function triggerEventChatSync(eventId: string, logTag = 'EventChatSync'): Promise<void> {
  try {
    const hostedId = await getSupabaseEventIdByBubbleId(eventId);
    if (hostedId) await syncEventChatMembers(hostedId);
  } catch (error) {
    console.warn(`[${logTag}] Chat sync error:`, messageOf(error));
  }
}
