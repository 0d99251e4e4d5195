import type { Session } from '@supabase/supabase-js';

import { messageOf } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { HAS_LEGACY_SERVICE } from '@/services/config';
import { forgetReads } from '@/services/data/reads';
import { initDataSource } from '@/services/dataSource';
import {
  leaveDevice,
  registerPushNotificationsForChat,
  releasePushToken,
} from '@/services/push/pushRegistration';
import { clearSupabaseMigrated } from '@/services/signIn/hostedSignIn';
import { setUserToken } from '@/services/signIn/legacyAccess';
import { isTokenValid, loginWithEmail } from '@/services/signIn/legacySignIn';
import { checkSession, currentSession, endSession, suppressSessionLost } from '@/services/signIn/ownSession';
import { getBiometricCredentialsOf } from '@/services/signIn/savedCredentials';

import { initializeStatesCache } from '../usStates';

import { forgetStoredUser, readStoredUser, type AuthUser } from './authUser';
import { forgetWork, keepWorkFor } from './keptWork';
import {
  AccountDeactivatedError,
  enterWithSession,
  readProfile,
  signInAfterLegacy,
  signInWithPassword,
  type SignedIn,
} from './signIn';

const ANSWER_LIMIT_MS = 10_000;
/** What takes longer goes on in the background, so that the app opens soon on a bad signal too. */
const PATIENCE_MS = 3_000;

/** Signs in the user who was signed in when the app last ran. Returns null if that can't be done, and never throws. */
export async function restoreSession(): Promise<SignedIn | null> {
  try {
    const session = await inTime(currentSession());
    if (session === 'late') return await restoreOffline();
    const signedIn = (session && (await continueSession(session))) ?? (await signInWithSavedCredentials());
    if (!signedIn) await forgetEverything();
    return signedIn;
  } catch (error) {
    if (error instanceof AccountDeactivatedError) {
      await forgetEverything().catch(() => {});
      return null;
    }
    console.warn('[BOOT] Restoring the session failed:', messageOf(error));
    return restoreWithLegacyToken().catch(() => null);
  }
}

/**
 * Waits for what becomes of the session: null if it has ended, and "late" if that isn't known in time. A session that ends
 * later signs the user out.
 */
async function inTime(asked: Promise<Session | null>): Promise<Session | 'late' | null> {
  suppressSessionLost(true);
  try {
    return await withTimeLimit(asked, PATIENCE_MS, 'the session');
  } catch {
    return 'late';
  } finally {
    suppressSessionLost(false);
  }
}

/** Null if the server refuses the session, or nobody has signed in with it. Without an answer, the session is trusted. */
async function continueSession(session: Session): Promise<SignedIn | null> {
  const stored = await readStoredUser();
  if (stored.chatUserId !== session.user.id) {
    // Nobody has signed in with this session: a reset link gave it, and no new password was set.
    await endSession();
    return null;
  }
  await keepWorkFor(session.user.id);
  // The profile and the verdict are asked for at once: on a bad signal every wait for an answer is long.
  const profile = readProfile(session.user.id, stored.userId);
  const accepted = await inTime(checkSession());
  if (!accepted) return null;
  if (accepted === 'late') return enterWithSession(session, stored, null);
  const fresh = await withTimeLimit(profile, PATIENCE_MS, 'users').catch(() => null);
  return enterWithSession(accepted, stored, fresh);
}

/** Opens the app for the stored user while the session waits for its renewal. */
async function restoreOffline(): Promise<SignedIn | null> {
  const user = await readStoredUser();
  if (!user.chatUserId) return restoreWithLegacyToken();
  registerPushNotificationsForChat(user.chatUserId, user.userId || null);
  return enterAsStored(user);
}

/**
 * Signs in again for somebody whose hosted session has ended without a sign-out, if the saved credentials are theirs. For
 * others, and after a sign-out, these open nothing by themselves: the sign-in screen asks for the finger first.
 */
async function signInWithSavedCredentials(): Promise<SignedIn | null> {
  const { email } = await readStoredUser();
  const saved = await getBiometricCredentialsOf(email);
  if (!saved) return null;
  try {
    if (!HAS_LEGACY_SERVICE) return await signInWithPassword(saved.email, saved.password);
    const signingIn = loginWithEmail(saved.email, saved.password);
    const legacy = await withTimeLimit(signingIn, ANSWER_LIMIT_MS, 'loginWithEmail (biometric)');
    return await signInAfterLegacy(legacy, saved.password);
  } catch (error) {
    if (error instanceof AccountDeactivatedError) throw error;
    // An old password stays saved: else the finger would open the account of whoever signs in next.
    console.warn('[BOOT] Signing in with the saved credentials failed:', messageOf(error));
    return null;
  }
}

async function restoreWithLegacyToken(): Promise<SignedIn | null> {
  const user = await readStoredUser();
  if (!user.token || !user.userId || !isTokenValid(user.tokenExpires)) {
    await forgetWhoWasHere();
    return null;
  }
  return enterAsStored(user);
}

async function enterAsStored(user: AuthUser): Promise<SignedIn> {
  if (user.chatUserId) await keepWorkFor(user.chatUserId);
  setUserToken(user.token);
  initializeStatesCache().catch(() => {});
  await initDataSource();
  return { user, profile: null };
}

async function forgetEverything(): Promise<void> {
  setUserToken(null);
  await clearSupabaseMigrated();
  await forgetWhoWasHere();
}

/** Clears all of a user whose session has ended while the app was closed: the next person must not see it. */
async function forgetWhoWasHere(): Promise<void> {
  const { userId, chatUserId } = await readStoredUser();
  await forgetStoredUser();
  // A browser tab that is closed forgets who was signed in, but not what they had read.
  if (!userId && !chatUserId) return forgetReads();
  await leaveDevice().catch(() => {});
  void releasePushToken();
  await forgetWork();
}
