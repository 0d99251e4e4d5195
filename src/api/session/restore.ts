import { isAuthRetryableFetchError, type AuthError, type Session } from '@supabase/supabase-js';
import { getInitialURL } from 'expo-linking';

import { messageOf } from '../../lib/errorText';
import { isPasswordResetLink } from '../../lib/resetLink';
import { withTimeLimit } from '../../lib/timeLimit';
import { initDataSource } from '../../services/dataSource';
import { clearSupabaseMigrated, PasswordMismatchError } from '../../services/hostedSignIn';
import { setUserToken } from '../../services/legacyAccess';
import { isTokenValid, loginWithEmail } from '../../services/legacySignIn';
import { clearBiometricCredentials, getBiometricCredentials } from '../../services/savedCredentials';
import { getDataClient, suppressSessionLost } from '../../services/supabaseData';

import { forgetStoredUser, readStoredUser } from './authUser';
import {
  AccountDeactivatedError,
  endHostedSession,
  signInAfterLegacy,
  signInWithSession,
  type SignedIn,
} from './signIn';

const ANSWER_LIMIT_MS = 10_000;
/** The renewal goes on behind the screens, and requests wait for it: the user needn't. */
const RENEWAL_LIMIT_MS = 3_000;

/**
 * Signs in whoever was signed in when the app last ran; null when that was nobody. Never fails. Without a network the
 * server may refuse the session only later: then it tells `onRefused`.
 */
export async function restoreSession(onRefused: () => void): Promise<SignedIn | null> {
  if (await wasOpenedByResetLink()) return null;
  try {
    const found = await findSession();
    if (found === 'unreachable') return await restoreOffline(onRefused);
    if (found) return await signInWithSession(found.session, found);
    const signedIn = await signInWithSavedCredentials();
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

/** The screen for the new password signs in by itself, with the session that the link gives. */
async function wasOpenedByResetLink(): Promise<boolean> {
  const url = await getInitialURL().catch(() => null);
  return url !== null && isPasswordResetLink(url);
}

type FoundSession = { session: Session; isOnline: boolean } | 'unreachable' | null;

/** The hosted session, unless the server refuses it. One that it can't judge now is trusted. */
async function findSession(): Promise<FoundSession> {
  const { auth } = getDataClient();
  suppressSessionLost(true);
  try {
    const held = await withTimeLimit(auth.getSession(), RENEWAL_LIMIT_MS, 'supabase.auth.getSession').catch(
      () => 'late' as const,
    );
    if (held === 'late' || isUnreachable(held.error)) return 'unreachable';
    const { session } = held.data;
    if (!session) return null;

    const answer = await withTimeLimit(auth.getUser(), ANSWER_LIMIT_MS, 'supabase.auth.getUser').catch(
      () => 'late' as const,
    );
    if (answer === 'late' || isUnreachable(answer.error)) return { session, isOnline: false };
    if (!answer.error) return { session, isOnline: true };
    await endHostedSession();
    return null;
  } finally {
    suppressSessionLost(false);
  }
}

/** A server that is down or busy hasn't refused anything. */
function isUnreachable(error: AuthError | null): boolean {
  return isAuthRetryableFetchError(error) || error?.status === 429;
}

/** Goes in with the stored identity while the session waits for its renewal. */
async function restoreOffline(onRefused: () => void): Promise<SignedIn | null> {
  const user = await readStoredUser();
  if (!user.chatUserId) return restoreWithLegacyToken();
  setUserToken(user.token);
  await initDataSource();
  watchRenewal(onRefused);
  return { user, profile: null };
}

/** The data client reports only the loss of sessions that it had open. */
function watchRenewal(onRefused: () => void): void {
  const client = getDataClient();
  const { subscription } = client.auth.onAuthStateChange((event, session) => {
    if (!session && event !== 'SIGNED_OUT') return;
    subscription.unsubscribe();
    if (!session && getDataClient() === client) onRefused();
  }).data;
}

/**
 * Signs in again for somebody whose hosted session has ended without a sign-out. After a sign-out the saved
 * credentials open nothing by themselves: the sign-in screen asks for the finger first.
 */
async function signInWithSavedCredentials(): Promise<SignedIn | null> {
  const { userId, chatUserId } = await readStoredUser();
  const saved = userId || chatUserId ? await getBiometricCredentials() : null;
  if (!saved) return null;
  try {
    const signingIn = loginWithEmail(saved.email, saved.password);
    const legacy = await withTimeLimit(signingIn, ANSWER_LIMIT_MS, 'loginWithEmail (biometric)');
    return await signInAfterLegacy(legacy, saved.password);
  } catch (error) {
    if (error instanceof AccountDeactivatedError) throw error;
    if (error instanceof PasswordMismatchError) await clearBiometricCredentials();
    console.warn('[BOOT] Signing in with the saved credentials failed:', messageOf(error));
    return null;
  }
}

async function restoreWithLegacyToken(): Promise<SignedIn | null> {
  const user = await readStoredUser();
  if (!user.token || !user.userId || !isTokenValid(user.tokenExpires)) {
    await forgetStoredUser();
    return null;
  }
  setUserToken(user.token);
  await initDataSource();
  return { user, profile: null };
}

async function forgetEverything(): Promise<void> {
  setUserToken(null);
  await clearSupabaseMigrated();
  await forgetStoredUser();
}
