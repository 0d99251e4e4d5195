import { messageOf } from '../../lib/errorText';
import { withTimeLimit } from '../../lib/timeLimit';
import { CLIENT_PLATFORM } from '../config';
import { secureStore } from '../device/secureStore';
import { getDataClient } from '../supabaseData';

import { registerForPushNotifications, stopReceiving } from './devicePush';

const TOKEN_KEY = 'sentrova_push_token';
const REGISTRATION_LIMIT_MS = 2000;

let registration: Promise<void> = Promise.resolve();

/** Has this phone get the pushes of the user who signed in. Never fails: one can work without them. */
export function registerPushNotificationsForChat(userId: string, legacyUserId: string | null): Promise<void> {
  registration = register(userId, legacyUserId).catch((error) =>
    console.error('[Auth] Failed to register push notifications:', messageOf(error)),
  );
  return registration;
}

async function register(userId: string, legacyUserId: string | null): Promise<void> {
  const pushToken = await registerForPushNotifications();
  if (!pushToken) return;
  await savePushToken(userId, pushToken, legacyUserId);
  await secureStore.set(TOKEN_KEY, pushToken);
}

/** Has this phone get no more pushes of the user who signs out; the server is told without waiting for its answer. */
export async function releaseDevice(): Promise<void> {
  // Who signs out right after signing in would otherwise be registered afterwards.
  await withTimeLimit(registration, REGISTRATION_LIMIT_MS, 'push registration').catch(() => {});
  stopReceiving();
  const pushToken = await secureStore.get(TOKEN_KEY);
  if (!pushToken) return;
  void removePushToken(pushToken);
  await secureStore.remove(TOKEN_KEY);
}

export async function savePushToken(
  userId: string,
  pushToken: string,
  legacyUserId: string | null,
): Promise<void> {
  const client = getDataClient();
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

export async function removePushToken(pushToken: string): Promise<void> {
  const { error } = await getDataClient().from('device_tokens').delete().eq('expo_push_token', pushToken);
  if (error) console.error('[Push] Failed to remove token:', error.message);
}
