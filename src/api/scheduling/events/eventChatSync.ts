import { messageOf } from '@/lib/text/errorText';
import { syncEventChatMembers } from '@/api/chat/eventChats';
import { eventFacts } from '@/api/events/facts';

/** After a change of who works at an event: its chats follow. It never fails, since the next change does it too. */
export async function triggerEventChatSync(eventId: string, logTag = 'EventChatSync'): Promise<void> {
  try {
    const event = (await eventFacts([eventId])).get(eventId);
    if (event) await syncEventChatMembers(event.hostedId);
  } catch (error) {
    console.warn(`[${logTag}] Chat sync error:`, messageOf(error));
  }
}
