import { messageOf } from '../../lib/errorText';
import { forgetLocation } from '../../services/location/forgetLocation';
import { releaseDevice } from '../../services/push/pushRegistration';
import { clearSupabaseMigrated } from '../../services/signIn/hostedSignIn';
import { setUserToken } from '../../services/signIn/legacyAccess';
import { clearDataClient } from '../../services/supabaseData';
import { clearChangelogCache } from '../changelog';
import { clearStatesCache } from '../usStates';

import { forgetStoredUser } from './authUser';

/**
 * What features keep on the phone for the user who is signed in. A feature with such a store adds how to clear it, by
 * an `import()` where loading the feature costs something.
 */
const FEATURE_STORES: (() => Promise<void>)[] = [clearStatesCache, clearChangelogCache, forgetLocation];

/** Ends everything that the user has open, even if a step fails; the first failure then reaches the caller. */
export async function signOut(): Promise<void> {
  await releaseDevice().catch((error) =>
    console.error('[Auth] Failed to release the device:', messageOf(error)),
  );
  const forgotten = await Promise.allSettled([forgetStoredUser(), clearSupabaseMigrated()]);
  setUserToken(null);
  clearDataClient();
  await Promise.allSettled(FEATURE_STORES.map((clear) => clear()));

  const failed = forgotten.find((step) => step.status === 'rejected');
  if (failed) throw failed.reason;
}
