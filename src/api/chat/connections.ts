import AsyncStorage from '@react-native-async-storage/async-storage';

import { manualIdOf, readDigitalId } from '@/lib/digitalId';
import type { AccountId, LegacyUserId } from '@/lib/ids';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { readStoredJson, storeJson } from '@/services/storedJson';
import { getDataClient } from '@/services/supabaseData';

const STORAGE_KEY = '@dm_authorizations';
const REFUSED = '42501';

export type MeetingMethod = 'qr_scan' | 'manual_id';

interface DMAuthorization {
  method: MeetingMethod;
  /** In epoch milliseconds. */
  timestamp: number;
}

/** The meetings on this phone, by pair of people. It doesn't matter which of the two was signed in. */
type Authorizations = Record<string, DMAuthorization>;

/**
 * Whether two people need no meeting before they write to each other: they had one on this phone, they write already, or
 * the other takes messages from everybody. The server has the last word when the conversation is opened.
 */
export async function isDMAuthorized(
  currentUserId: LegacyUserId,
  targetUserId: LegacyUserId,
  targetAccountId?: AccountId,
): Promise<boolean> {
  if (pairKey(currentUserId, targetUserId) in (await loadAuthorizations())) return true;
  if (!targetAccountId) return false;
  const answers = await Promise.all([takesAllMessages(targetAccountId), hasConversation(targetAccountId)]);
  return answers.includes(true);
}

async function takesAllMessages(accountId: AccountId): Promise<boolean> {
  const { data } = await getDataClient()
    .from('users')
    .select('notification_prefs')
    .eq('auth_user_id', accountId)
    .maybeSingle();
  const prefs = data?.notification_prefs as { allow_unsolicited_dms?: unknown } | null | undefined;
  return prefs?.allow_unsolicited_dms === 'on';
}

/** The query names only the colleague, since users see only threads that they are in themselves. */
async function hasConversation(accountId: AccountId): Promise<boolean> {
  const { data } = await getDataClient()
    .from('thread_members')
    .select('thread_id, threads!thread_members_thread_id_fkey!inner ()')
    .match({ user_id: accountId, 'threads.type': 'dm' })
    .limit(1);
  return Boolean(data?.length);
}

export async function authorizeDMPair(
  currentUserId: LegacyUserId,
  targetUserId: LegacyUserId,
  method: MeetingMethod,
): Promise<void> {
  const pair = { [pairKey(currentUserId, targetUserId)]: { method, timestamp: Date.now() } };
  await saveAuthorizations({ ...(await loadAuthorizations()), ...pair });
}

/**
 * Tells the server that two people have met. This fails without an answer, since the server opens no conversation before it
 * knows of the meeting.
 */
export async function syncConnectionToSupabase(
  targetAccountId: AccountId,
  method: MeetingMethod,
): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('create_connection', { p_other_user_id: targetAccountId, p_method: method })
      .throwOnError(),
  );
}

/** Whether the server wants two people to meet before it opens their conversation. */
export function isMeetingWanted(error: unknown): boolean {
  return (error as { code?: unknown } | null)?.code === REFUSED;
}

const QR_FAULTS = {
  format: 'Invalid QR code format',
  type: 'Invalid QR code type',
  owner: 'QR code missing user ID',
};

export function validateQRCode(
  text: string,
  targetUserId: LegacyUserId,
): { valid: true } | { valid: false; error: string } {
  const reading = readDigitalId(text);
  if ('fault' in reading) return { valid: false, error: QR_FAULTS[reading.fault] };
  if (reading.uid !== targetUserId) {
    return { valid: false, error: 'QR code does not match the selected user' };
  }
  return { valid: true };
}

export function validateManualId(text: string, targetUserId: LegacyUserId): boolean {
  const typed = text.toUpperCase().replace(/\s/g, '');
  return typed !== '' && typed === manualIdOf(targetUserId);
}

export async function clearAllAuthorizations(): Promise<void> {
  await AsyncStorage.removeItem(STORAGE_KEY);
}

function pairKey(one: LegacyUserId, other: LegacyUserId): string {
  return [one, other].sort().join(':');
}

async function loadAuthorizations(): Promise<Authorizations> {
  const stored = await readStoredJson<Authorizations>(STORAGE_KEY, '[DMAuth] Failed to load authorizations');
  return stored ?? {};
}

function saveAuthorizations(authorizations: Authorizations): Promise<void> {
  return storeJson(STORAGE_KEY, authorizations, '[DMAuth] Failed to save authorizations');
}
