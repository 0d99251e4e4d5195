/*
 * Looks up the people who can get an event's texts, with their phone and the reason why a text
 * wouldn't reach them. Stored ids and search results both go through the same lookup.
 */
import type { AccountId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';
import { searchChatUsers } from '@/api/chat/chatUsers';
import type { ChatUserSummary } from '@/api/chat/types';

const MAX_FOUND = 10;

/** Who is to get an event's texts, in the order in which the event names them. Whoever is no longer known is missing. */
export const textRecipients = (ids: readonly string[]): Read<ChatUserSummary[]> => ({
  name: ['people', 'with phones', ids.join()],
  load: () => fetchRecipients(ids),
});

export async function searchTextRecipients(text: string): Promise<ChatUserSummary[]> {
  const found = await searchChatUsers(text, MAX_FOUND);
  // The search result is spread last, so its own fields win and the lookup fills in the rest, such
  // as the phone.
  const reached = new Map((await fetchRecipients(found.map(({ id }) => id))).map((one) => [one.id, one]));
  return found.map((person) => ({ ...reached.get(person.id), ...person }));
}

async function fetchRecipients(ids: readonly string[]): Promise<ChatUserSummary[]> {
  if (ids.length === 0) return [];
  const { data } = await getDataClient()
    .from('chat_users')
    .select('id, display_name, full_name, role, phone_e164, sms_enabled')
    .in('id', ids)
    .throwOnError();
  // Goes through the ids and not the rows, since the query promises no order. Only an explicit
  // false means "texts off"; an unset choice doesn't.
  return ids.flatMap((id) => {
    const row = data.find((other) => other.id === id);
    if (!row) return [];
    return {
      id: row.id as AccountId,
      bubbleUserId: '',
      displayName: row.display_name || row.full_name || 'Unknown',
      userLevel: 1,
      role: row.role ?? undefined,
      phone: row.phone_e164 ?? undefined,
      unreached: !row.phone_e164 ? 'no phone' : row.sms_enabled === false ? 'texts off' : undefined,
    };
  });
}
