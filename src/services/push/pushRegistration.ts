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

let callOff = () => {};
let registration: Promise<void> = Promise.resolve();
let releasing: Promise<void> = Promise.resolve();

/**
 * Has this phone get the pushes of the user who signed in. Never fails: one can work without them. Whoever was signed in
 * when the app last ran gets them already, so it can wait until after the start.
 */
export function registerPushNotificationsForChat(userId: AccountId, legacyUserId: LegacyUserId | null): void {
  callOff();
  callOff = afterStart(() => {
    registration = register(userId, legacyUserId).catch((error) =>
      console.error('[Auth] Failed to register push notifications:', messageOf(error)),
    );
  });
}

async function register(userId: AccountId, legacyUserId: LegacyUserId | null): Promise<void> {
  const pushToken = await registerForPushNotifications();
  if (!pushToken) return;
  // The phone is this person's now: a release that still waits would take it from them again.
  await secureStore.remove(RELEASED_KEY);
  await withTimeLimit(releasing, REGISTRATION_LIMIT_MS, 'push release').catch(() => {});
  await savePushToken(userId, pushToken, legacyUserId);
  await secureStore.set(TOKEN_KEY, pushToken);
}

/** Has this phone get no more pushes of the user who signs out. `releasePushToken` then tells the server. */
export async function leaveDevice(): Promise<void> {
  // Who signs out right after signing in would otherwise be registered afterwards.
  callOff();
  await withTimeLimit(registration, REGISTRATION_LIMIT_MS, 'push registration').catch(() => {});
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

export async function savePushToken(
  userId: AccountId,
  pushToken: string,
  legacyUserId: LegacyUserId | null,
): Promise<void> {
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
}
