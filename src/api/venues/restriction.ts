import type { AccountId } from '@/lib/ids';
import type { Feed } from '@/services/data/live';
import { sendInTurn } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { searchChatUsers } from '../chat/chatUsers';
import type { ChatUserSummary } from '../chat/types';
import { STAFF_COLUMNS, toStaffMember, type StaffMember } from '../staff';

/** What decides who may work at an event, besides their own roles. */
export const RESTRICTIONS: readonly Feed[] = [
  { table: 'events' },
  { table: 'venues' },
  { table: 'venue_authorized_users' },
];

/** Who may work at a venue that doesn't take everybody. */
export interface VenueRestriction {
  venueName: string;
  staff: StaffMember[];
}

/** Null for a venue that takes everybody. */
export const venueRestriction = (venueId: string): Read<VenueRestriction | null> => ({
  name: ['venues', venueId, 'restriction'],
  async load() {
    const client = getDataClient();
    const { data: venue } = await client
      .from('venues')
      .select('is_restricted, name')
      .eq('bubble_id', venueId)
      .maybeSingle()
      .throwOnError();
    if (!venue?.is_restricted) return null;
    const { data: authorized } = await client
      .from('venue_authorized_users')
      .select(`chat_users (${STAFF_COLUMNS})`)
      .eq('venue_bubble_id', venueId)
      .order('chat_users(full_name)')
      .throwOnError();
    return {
      venueName: venue.name ?? '',
      staff: authorized.flatMap(({ chat_users: person }) => toStaffMember(person)),
    };
  },
});

export type AuthorizedPerson = Pick<ChatUserSummary, 'id' | 'displayName' | 'avatarUrl' | 'email'>;

/** The people on a venue's list, also while the list doesn't count. The last to be added comes first. */
export const authorizedPeople = (venueId: string): Read<AuthorizedPerson[]> => ({
  name: ['venues', venueId, 'authorized'],
  async load() {
    const { data } = await getDataClient()
      .from('venue_authorized_users')
      .select('chat_users (id, full_name, display_name, email, avatar_url)')
      .eq('venue_bubble_id', venueId)
      .order('created_at', { ascending: false })
      .order('user_id')
      .throwOnError();
    return data.map(({ chat_users: person }) => ({
      id: person.id,
      displayName: person.full_name || person.display_name || 'Unknown',
      avatarUrl: person.avatar_url ?? undefined,
      email: person.email ?? undefined,
    }));
  },
});

export async function searchPersonnel(text: string): Promise<ChatUserSummary[]> {
  const found = await searchChatUsers(text);
  const ids = found.map(({ id }) => id);
  const { data } = await getDataClient().from('chat_users').select('id, email').in('id', ids).throwOnError();
  const emails = new Map(data.map(({ id, email }) => [id, email ?? undefined]));
  return found.map((person) => ({ ...person, email: emails.get(person.id) }));
}

/** Somebody who is already on the list stays there. */
export async function addVenueAuthorizedUser(venueId: string, chatUserId: AccountId): Promise<void> {
  await sendInTurn(`${chatUserId} at ${venueId}`, () =>
    getDataClient()
      .from('venue_authorized_users')
      .upsert({ venue_bubble_id: venueId, user_id: chatUserId }, { ignoreDuplicates: true })
      .throwOnError(),
  );
  changed('venues', venueId);
}

export async function removeVenueAuthorizedUser(venueId: string, chatUserId: AccountId): Promise<void> {
  await sendInTurn(`${chatUserId} at ${venueId}`, () =>
    getDataClient()
      .from('venue_authorized_users')
      .delete()
      .eq('venue_bubble_id', venueId)
      .eq('user_id', chatUserId)
      .throwOnError(),
  );
  changed('venues', venueId);
}
