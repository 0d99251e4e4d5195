import type { AccountId, LegacyUserId } from '@/lib/ids';
import { afterStart } from '@/lib/state/afterStart';
import { messageOf } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';

import { CLIENT_PLATFORM } from '../config';
import { secureStore } from '../device/secureStore';
import { getOwnClient } from '../supabaseData';

import { registerForPushNotifications, stopReceiving } from './devicePush';

const TOKEN_KEY = 'sentrova_push_token';
/** Holds the push token of somebody who has signed out, until the server knows. */
const RELEASED_KEY = 'sentrova_push_token_released';
const REGISTRATION_LIMIT_MS = 2000;

interface Owner {
  userId: AccountId;
  legacyUserId: LegacyUserId | null;
  isRegistered: boolean;
}

/** The user who signed in on this phone, also while they see the app as somebody else. */
let owner: Owner | null = null;
let callOff = () => {};
let registration: Promise<void> = Promise.resolve();
let releasing: Promise<void> = Promise.resolve();

/**
 * Registers this phone for the signed-in user's pushes. A failure is only logged: the app can be used without them. The
 * registration waits until the app has started, since a user who was signed in before gets pushes already.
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
 * Registers the phone if that failed before, or if the user has only now allowed pushes in the phone's settings. It doesn't
 * ask for the permission: the question itself sends the app to the background and back, and would lead here again.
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
  // Saving the token also ends the pushes of earlier users, so a release that still waits isn't needed. One that is under
  // way might end this user's as well.
  await secureStore.remove(RELEASED_KEY);
  await withTimeLimit(releasing, REGISTRATION_LIMIT_MS, 'push release').catch(() => {});
  try {
    const isTheirsAlone = await savePushToken(person.userId, pushToken, person.legacyUserId);
    await secureStore.set(TOKEN_KEY, pushToken);
    person.isRegistered = isTheirsAlone;
  } finally {
    // On a bad signal the server may register a user only after they have signed out.
    if (person !== owner) {
      await secureStore.set(RELEASED_KEY, pushToken);
      void releasePushToken();
    }
  }
}

/** Ends the pushes of the user who signs out, on this phone. `releasePushToken` then tells the server. */
export async function leaveDevice(): Promise<void> {
  // Otherwise a user who signs out right after signing in would be registered afterwards.
  callOff();
  await withTimeLimit(registration, REGISTRATION_LIMIT_MS, 'push registration').catch(() => {});
  owner = null;
  stopReceiving();
  const pushToken = await secureStore.get(TOKEN_KEY);
  if (!pushToken) return;
  await secureStore.set(RELEASED_KEY, pushToken);
  await secureStore.remove(TOKEN_KEY);
}

/**
 * Tells the server that a user has left this phone. If it can't be reached, it is told when the network is back or the app
 * starts.
 */
export function releasePushToken(): Promise<void> {
  releasing = releasing
    .then(release)
    .catch((error) => console.warn('[Push] The token waits for its release:', messageOf(error)));
  return releasing;
}

async function release(): Promise<void> {
  const pushToken = await secureStore.get(RELEASED_KEY);
  if (!pushToken) return;
  // Releasing a token needs no session, and doesn't end the pushes of a user who has signed in on this phone since.
  const { error } = await getOwnClient().rpc('release_push_token', { p_expo_push_token: pushToken });
  if (error) throw error;
  await secureStore.remove(RELEASED_KEY);
}

/** Registers this phone for a user's pushes. False if the phone may still get those of its earlier users. */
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
