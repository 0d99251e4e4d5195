import AsyncStorage from '@react-native-async-storage/async-storage';

import type { LegacyUserId } from '@/lib/ids';
import { readStoredJson } from '@/services/storedJson';
import { getDataClient } from '@/services/supabaseData';

// Names and photos for lists that show many people. None of the functions throws: who can't be found is "Unknown".

export interface UserDisplayInfo {
  name: string;
  photo: string | null;
}

interface Entry extends UserDisplayInfo {
  fetchedAt: number;
}

const FRESH_MS = 1_800_000;
const KEY_PREFIX = '@userInfoCache:';
/** A longer list doesn't fit into a request's address. */
const MAX_ASKED = 300;
const UNKNOWN: UserDisplayInfo = { name: 'Unknown', photo: null };

const entries = new Map<LegacyUserId, Entry>();
let signOuts = 0;

export async function getUserInfo(userId: LegacyUserId): Promise<UserDisplayInfo> {
  if (!userId) return UNKNOWN;
  const now = Date.now();
  const known = entries.get(userId) ?? (await readStoredJson<Entry>(KEY_PREFIX + userId));
  const isFresh = known !== null && now - known.fetchedAt < FRESH_MS;
  // Without an answer an old name is better than none.
  const entry = isFresh ? known : ((await load([userId], now)).get(userId) ?? known);
  return entry ? { name: entry.name, photo: entry.photo } : UNKNOWN;
}

/** Asks for many at once, before a list asks for each of them. */
export async function warmCache(userIds: LegacyUserId[]): Promise<void> {
  const now = Date.now();
  const missing = [...new Set(userIds)].filter((id) => now - (entries.get(id)?.fetchedAt ?? 0) > FRESH_MS);
  for (let start = 0; start < missing.length; start += MAX_ASKED) {
    await load(missing.slice(start, start + MAX_ASKED), now);
  }
}

async function load(userIds: LegacyUserId[], now: number): Promise<Map<LegacyUserId, Entry>> {
  const before = signOuts;
  const { data } = await getDataClient()
    .from('chat_users')
    .select('bubble_user_id, display_name, full_name, first_name, last_name, avatar_url')
    .in('bubble_user_id', userIds);
  const loaded = new Map<LegacyUserId, Entry>();
  for (const row of data ?? []) {
    const fullName = [row.first_name, row.last_name].filter(Boolean).join(' ').trim();
    const name = row.display_name || row.full_name || fullName || UNKNOWN.name;
    loaded.set(row.bubble_user_id!, { name, photo: normalizePhotoUrl(row.avatar_url), fetchedAt: now });
  }
  if (signOuts === before) keep(loaded);
  return loaded;
}

function keep(loaded: Map<LegacyUserId, Entry>): void {
  const rows = [...loaded].map(([id, entry]): [string, string] => {
    entries.set(id, entry);
    return [KEY_PREFIX + id, JSON.stringify(entry)];
  });
  AsyncStorage.multiSet(rows).catch(() => {});
}

/** Some rows hold a dash, and some addresses lack their beginning. */
export function normalizePhotoUrl(url: string | null): string | null {
  if (!url || url.trim().length <= 1) return null;
  return url.startsWith('//') ? `https:${url}` : url;
}

export async function clearUserInfoCache(): Promise<void> {
  signOuts++;
  entries.clear();
  try {
    const keys = await AsyncStorage.getAllKeys();
    await AsyncStorage.multiRemove(keys.filter((key) => key.startsWith(KEY_PREFIX)));
  } catch {
    // What stays behind does no harm: the directory shows it to every colleague.
  }
}
