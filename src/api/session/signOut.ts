import { messageOf } from '@/lib/text/errorText';
import { leaveDevice, releasePushToken } from '@/services/push/pushRegistration';
import { clearSupabaseMigrated } from '@/services/signIn/hostedSignIn';
import { setUserToken } from '@/services/signIn/legacyAccess';
import { clearDataClient } from '@/services/supabaseData';

import { forgetStoredUser } from './authUser';
import { forgetWork } from './keptWork';

/** Signs the user out even if a step fails, and fails afterwards if the phone couldn't forget who they are. */
export async function signOut(): Promise<void> {
  await leaveDevice().catch((error) => console.error('[Auth] Failed to leave the device:', messageOf(error)));
  const forgotten = await Promise.allSettled([forgetStoredUser(), clearSupabaseMigrated()]);
  setUserToken(null);
  clearDataClient();
  void releasePushToken();
  await forgetWork();

  const failed = forgotten.find((step) => step.status === 'rejected');
  if (failed) throw failed.reason;
}
