import { messageOf } from '@/lib/text/errorText';
import { forgetReads } from '@/services/data/reads';
import { forgetDrafts } from '@/services/drafts';
import { forgetLocation } from '@/services/location/forgetLocation';
import { forgetSignedLinks } from '@/services/pictures/signedLinks';
import { leaveDevice, releasePushToken } from '@/services/push/pushRegistration';
import { forgetUsage } from '@/services/reports/usageReport';
import { clearSupabaseMigrated } from '@/services/signIn/hostedSignIn';
import { setUserToken } from '@/services/signIn/legacyAccess';
import { clearDataClient } from '@/services/supabaseData';

import { clearChatCache } from '../chat/store/storage';
import { clearUserInfoCache } from '../chat/userInfoCache';
import { clearStatesCache } from '../usStates';

import { forgetStoredUser } from './authUser';

/**
 * What features keep on the phone for the user who is signed in. A feature with such a store adds how to clear it, by
 * an `import()` where loading the feature costs something.
 */
const FEATURE_STORES: (() => Promise<void>)[] = [
  clearStatesCache,
  clearUserInfoCache,
  clearChatCache,
  forgetLocation,
  forgetReads,
  forgetDrafts,
  forgetSignedLinks,
  forgetUsage,
];

/** Ends everything that the user has open, even if a step fails; the first failure then reaches the caller. */
export async function signOut(): Promise<void> {
  await leaveDevice().catch((error) => console.error('[Auth] Failed to leave the device:', messageOf(error)));
  const forgotten = await Promise.allSettled([forgetStoredUser(), clearSupabaseMigrated()]);
  setUserToken(null);
  clearDataClient();
  void releasePushToken();
  await Promise.allSettled(FEATURE_STORES.map((clear) => clear()));

  const failed = forgotten.find((step) => step.status === 'rejected');
  if (failed) throw failed.reason;
}
