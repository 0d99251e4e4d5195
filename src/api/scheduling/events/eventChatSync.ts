import { messageOf } from '@/lib/text/errorText';
import { syncEventChatMembers } from '@/api/chat/eventChats';
import { eventFacts } from '@/api/events/facts';

/**
 * Updates an event's chats after a change of who works there. A failure is only logged: the next change updates them too.
 */
export async function triggerEventChatSync(eventId: string, logTag = 'EventChatSync'): Promise<void> {
  try {
    const event = (await eventFacts([eventId])).get(eventId);
    if (event) await syncEventChatMembers(event.hostedId);
  } catch (error) {
    console.warn(`[${logTag}] Chat sync error:`, messageOf(error));
  }
}
