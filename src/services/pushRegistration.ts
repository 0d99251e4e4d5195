import { messageOf } from '../lib/errorText';

import { registerForPushNotifications } from './devicePush';
import { secureStore } from './secureStore';
import { getDataClient } from './supabaseData';

export { registerForPushNotifications };

const TOKEN_KEY = 'sentrova_push_token';

/** Has this phone get the pushes of the user who signed in. Never fails: one can work without them. */
export async function registerPushNotificationsForChat(
  userId: string,
  legacyUserId: string | null,
): Promise<void> {
  try {
    const pushToken = await registerForPushNotifications();
    if (!pushToken) return;
    await savePushToken(userId, pushToken, legacyUserId);
    await secureStore.set(TOKEN_KEY, pushToken);
  } catch (error) {
    console.error('[Auth] Failed to register push notifications:', messageOf(error));
  }
}

/** Has this phone get no more pushes of the user who signs out; the server is told without waiting for its answer. */
export async function releaseDevice(): Promise<void> {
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
      platform: 'android',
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
