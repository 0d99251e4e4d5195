import type { AccountId, LegacyUserId } from '@/lib/ids';
import { secureStore } from '@/services/device/secureStore';

/** Who is signed in: one person with an identity at each of the two back ends. */
export interface AuthUser {
  /** The legacy token; empty for somebody who came in by the hosted back end alone. */
  token: string;
  userId: LegacyUserId;
  firstName: string;
  email: string;
  /** The hosted access token. */
  chatToken: string | null;
  chatUserId: AccountId | null;
  /** When the token of the back end that let the user in expires, in epoch milliseconds. */
  tokenExpires: number;
}

const KEYS: Record<keyof AuthUser, string> = {
  token: 'sentrova_auth_token',
  userId: 'sentrova_user_id',
  firstName: 'sentrova_first_name',
  email: 'sentrova_email',
  chatToken: 'sentrova_chat_token',
  chatUserId: 'sentrova_chat_user_id',
  tokenExpires: 'sentrova_token_expires',
};
const FIELDS = Object.keys(KEYS) as (keyof AuthUser)[];

/** The expiry that is stored is the legacy token's. */
export async function readStoredUser(): Promise<AuthUser> {
  const stored = new Map<keyof AuthUser, string | null>();
  for (const field of FIELDS) stored.set(field, await secureStore.get(KEYS[field]));
  return {
    token: stored.get('token') ?? '',
    userId: stored.get('userId') ?? '',
    firstName: stored.get('firstName') ?? '',
    email: stored.get('email') ?? '',
    chatToken: stored.get('chatToken') || null,
    chatUserId: stored.get('chatUserId') || null,
    tokenExpires: parseInt(stored.get('tokenExpires') ?? '', 10) || 0,
  };
}

/** Fields that aren't given stay as they are. */
export async function storeUser(user: Partial<AuthUser>): Promise<void> {
  for (const field of FIELDS) {
    const value = user[field];
    if (value === undefined) continue;
    if (value) await secureStore.set(KEYS[field], String(value));
    else await secureStore.remove(KEYS[field]);
  }
}

/** Tries every key, and fails afterwards if one stayed. */
export async function forgetStoredUser(): Promise<void> {
  const removals = await Promise.allSettled(FIELDS.map((field) => secureStore.remove(KEYS[field])));
  const failed = removals.find((removal) => removal.status === 'rejected');
  if (failed) throw failed.reason;
}
