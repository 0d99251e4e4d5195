import type { AccountId, LegacyUserId } from '@/lib/ids';
import { afterStart } from '@/lib/state/afterStart';
import { messageOf } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';

import { CLIENT_PLATFORM } from '../config';
import { secureStore } from '../device/secureStore';
import { getOwnClient } from '../supabaseData';

import { registerForPushNotifications, stopReceiving } from './devicePush';

const TOKEN_KEY = 'sentrova_push_token';
/** Of somebody who has signed out, until the server knows. */
const RELEASED_KEY = 'sentrova_push_token_released';
const REGISTRATION_LIMIT_MS = 2000;

interface Owner {
  userId: AccountId;
  legacyUserId: LegacyUserId | null;
  isRegistered: boolean;
}

/** Whoever signed in on this phone, also while they look at the app as somebody else. */
let owner: Owner | null = null;
let callOff = () => {};
let registration: Promise<void> = Promise.resolve();
let releasing: Promise<void> = Promise.resolve();

/**
 * Has this phone get the pushes of the user who signed in. Never fails: one can work without them. Whoever was signed in
 * when the app last ran gets them already, so it can wait until after the start.
 */
export function registerPushNotificationsForChat(userId: AccountId, legacyUserId: LegacyUserId | null): void {
  callOff();
  owner = null;
  callOff = afterStart(() => {
    owner = { userId, legacyUserId, isRegistered: false };
    registration = registerOwner({ mayAsk: true });
  });
}

/**
 * Makes up for a registration that failed, or that the user has allowed only since, in the phone's settings. It doesn't
 * ask them: the question itself sends the app to the back and to the front again.
 */
export function registerIfMissing(): void {
  registration = registration.then(() => registerOwner({ mayAsk: false }));
}

async function registerOwner(options: { mayAsk: boolean }): Promise<void> {
  if (!owner || owner.isRegistered) return;
  await register(owner, options).catch((error) =>
    console.error('[Auth] Failed to register push notifications:', messageOf(error)),
  );
}

async function register(person: Owner, options: { mayAsk: boolean }): Promise<void> {
  const pushToken = await registerForPushNotifications(options);
  if (!pushToken || person !== owner) return;
  // The phone is this person's now: a release that still waits would take it from them again.
  await secureStore.remove(RELEASED_KEY);
  await withTimeLimit(releasing, REGISTRATION_LIMIT_MS, 'push release').catch(() => {});
  try {
    const isTheirsAlone = await savePushToken(person.userId, pushToken, person.legacyUserId);
    await secureStore.set(TOKEN_KEY, pushToken);
    person.isRegistered = isTheirsAlone;
  } finally {
    // On a bad signal the server may hear of them only after they have signed out.
    if (person !== owner) {
      await secureStore.set(RELEASED_KEY, pushToken);
      void releasePushToken();
    }
  }
}

/** Has this phone get no more pushes of the user who signs out. `releasePushToken` then tells the server. */
export async function leaveDevice(): Promise<void> {
  // Who signs out right after signing in would otherwise be registered afterwards.
  callOff();
  await withTimeLimit(registration, REGISTRATION_LIMIT_MS, 'push registration').catch(() => {});
  owner = null;
  stopReceiving();
  const pushToken = await secureStore.get(TOKEN_KEY);
  if (!pushToken) return;
  await secureStore.set(RELEASED_KEY, pushToken);
  await secureStore.remove(TOKEN_KEY);
}

/** Tells the server who has left this phone. What it doesn't hear now it is told with the next network or start. */
export function releasePushToken(): Promise<void> {
  releasing = releasing
    .then(release)
    .catch((error) => console.warn('[Push] The token waits for its release:', messageOf(error)));
  return releasing;
}

async function release(): Promise<void> {
  const pushToken = await secureStore.get(RELEASED_KEY);
  if (!pushToken) return;
  // It needs no session, and whoever has signed in on this phone since keeps it.
  const { error } = await getOwnClient().rpc('release_push_token', { p_expo_push_token: pushToken });
  if (error) throw error;
  await secureStore.remove(RELEASED_KEY);
}

/** False while the phone may still ring for those who had it before. */
async function savePushToken(
  userId: AccountId,
  pushToken: string,
  legacyUserId: LegacyUserId | null,
): Promise<boolean> {
  const client = getOwnClient();
  const released = await client.rpc('release_push_token', { p_expo_push_token: pushToken });
  if (released.error) console.error('[Push] release_push_token failed:', released.error.message);

  const { error } = await client.from('device_tokens').upsert(
    {
      user_id: userId,
      expo_push_token: pushToken,
      platform: CLIENT_PLATFORM,
      ...(legacyUserId && { bubble_user_id: legacyUserId }),
    },
    { onConflict: 'user_id,expo_push_token' },
  );
  if (error) {
    console.error('[Push] Failed to save token:', error.message);
    throw error;
  }
  return !released.error;
}
