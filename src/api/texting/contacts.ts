import type { Database } from '@sentrova/api';

import type { AccountId, LegacyUserId } from '@/lib/ids';
import { pictureAddress } from '@/lib/pictureAddress';
import { toE164 } from '@/lib/text/phoneNumber';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { TEXTS } from './channels';

/** The owner of a phone number. */
export interface SmsContact {
  phoneE164: string;
  displayName: string | null;
  avatarUrl: string | undefined;
  chatUserId: AccountId | null;
  bubbleUserId: LegacyUserId | null;
  /** Somebody who works for the firm, or did. */
  isInternal: boolean;
  /** Somebody who has applied for a job, and doesn't work for the firm. */
  isCandidate: boolean;
  /** The owner's new number, if this is an old one. */
  supersededByPhone: string | null;
}

export type ContactRow = Omit<Database['public']['Tables']['sms_contacts']['Row'], 'labeled_by'> & {
  chat_users?: { phone_e164: string | null } | null;
};

export function toContact(row: ContactRow): SmsContact {
  const phoneNow = row.chat_users?.phone_e164;
  return {
    phoneE164: row.phone_e164,
    displayName: row.display_name || null,
    avatarUrl: pictureAddress(row.avatar_url),
    chatUserId: row.chat_user_id,
    bubbleUserId: row.bubble_user_id,
    isInternal: row.is_internal,
    isCandidate: row.candidate_id !== null && !row.chat_user_id && !row.bubble_user_id,
    supersededByPhone:
      row.superseded_by_phone_e164 || (phoneNow && phoneNow !== row.phone_e164 ? phoneNow : null),
  };
}

const selectContacts = () =>
  getDataClient().from('sms_contacts').select('*, chat_users!sms_contacts_chat_user_id_fkey (phone_e164)');

/** Null for a number that nobody knows. */
export const contactOf = (phone: string): Read<SmsContact | null> => ({
  name: [TEXTS, 'contact', toE164(phone)],
  isKept: true,
  load: async () => (await resolveContacts([phone])).get(toE164(phone)) ?? null,
});

export const contactsOf = (phones: string[]): Read<Map<string, SmsContact>> => ({
  name: [TEXTS, 'contacts', phones.join()],
  load: () => resolveContacts(phones),
});

/** Contacts by their numbers. Unknown numbers are left out. */
export async function resolveContacts(phones: string[]): Promise<Map<string, SmsContact>> {
  if (phones.length === 0) return new Map();
  const { data } = await selectContacts()
    .in('phone_e164', [...new Set(phones.map(toE164))])
    .throwOnError();
  return new Map(data.map((row) => [row.phone_e164, toContact(row)]));
}

/** Names a number that isn't a colleague's. */
export async function labelContact(phone: string, name: string, labelledBy: AccountId): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .from('sms_contacts')
      .upsert(
        {
          phone_e164: toE164(phone),
          display_name: name,
          is_internal: false,
          labeled_by: labelledBy,
          updated_at: new Date().toISOString(),
        },
        { onConflict: 'phone_e164' },
      )
      .throwOnError(),
  );
  changed(TEXTS);
}

/** Stores the signed-in user's new number. Conversations with the old number then lead to it. */
export async function updateUserPhone(phoneE164: string, isTextingAllowed: boolean): Promise<void> {
  if (!phoneE164) throw new Error('[smsContacts] updateUserPhone: newPhoneE164 is required');
  await getDataClient()
    .rpc('update_my_profile', { p_updates: { phone_e164: phoneE164, sms_enabled: isTextingAllowed } })
    .throwOnError();
}

/** Null if the colleague has given no number. */
export async function phoneOfColleague(id: AccountId): Promise<string | null> {
  const { data } = await getDataClient()
    .from('chat_users')
    .select('phone_e164')
    .eq('id', id)
    .maybeSingle()
    .throwOnError();
  return data?.phone_e164 || null;
}
