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
import { clearSupabaseMigrated, hasNoVerdict } from '@/services/signIn/hostedSignIn';
import { setUserToken } from '@/services/signIn/legacyAccess';
import { isTokenValid, loginWithEmail } from '@/services/signIn/legacySignIn';
import { getBiometricCredentialsOf } from '@/services/signIn/savedCredentials';
import { getOwnClient, suppressSessionLost } from '@/services/supabaseData';

import { initializeStatesCache } from '../usStates';

import { forgetStoredUser, readStoredUser, type AuthUser } from './authUser';
import { forgetWork, keepWorkFor } from './keptWork';
import {
  AccountDeactivatedError,
  endHostedSession,
  enterWithSession,
  readProfile,
  signInAfterLegacy,
  signInWithPassword,
  type SignedIn,
} from './signIn';

const ANSWER_LIMIT_MS = 10_000;
/** What takes longer goes on in the background, so that the app opens soon on a bad signal too. */
const PATIENCE_MS = 3_000;

/**
 * Signs in the user who was signed in when the app last ran. Returns null if that can't be done, and never throws. Without a
 * network the server may refuse the session only later: then `onRefused` is called.
 */
export async function restoreSession(onRefused: () => void): Promise<SignedIn | null> {
  try {
    const session = await readSession();
    if (session === 'late') return await restoreOffline(onRefused);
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

/** The session that the phone holds. An expired session is renewed first: "late" if that gets no answer in time. */
async function readSession(): Promise<Session | 'late' | null> {
  suppressSessionLost(true);
  try {
    const reading = getOwnClient().auth.getSession();
    const { data, error } = await withTimeLimit(reading, PATIENCE_MS, 'supabase.auth.getSession');
    return hasNoVerdict(error) ? 'late' : data.session;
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
    await endHostedSession();
    return null;
  }
  await keepWorkFor(session.user.id);
  // The profile and the verdict are asked for at once: on a bad signal every wait for an answer is long.
  const profile = readProfile(session.user.id, stored.userId);
  const verdict = await askForVerdict();
  if (verdict !== 'refused') {
    const isAccepted = verdict === 'accepted';
    const fresh = isAccepted && withTimeLimit(profile, PATIENCE_MS, 'users').catch(() => null);
    return enterWithSession(session, stored, (await fresh) || null);
  }
  await endHostedSession();
  return null;
}

async function askForVerdict(): Promise<'accepted' | 'refused' | 'unanswered'> {
  suppressSessionLost(true);
  try {
    const asking = getOwnClient().auth.getUser();
    const { error } = await withTimeLimit(asking, PATIENCE_MS, 'supabase.auth.getUser');
    if (hasNoVerdict(error)) return 'unanswered';
    return error ? 'refused' : 'accepted';
  } catch {
    return 'unanswered';
  } finally {
    suppressSessionLost(false);
  }
}

/** Opens the app for the stored user while the session waits for its renewal. */
async function restoreOffline(onRefused: () => void): Promise<SignedIn | null> {
  const user = await readStoredUser();
  if (!user.chatUserId) return restoreWithLegacyToken();
  watchRenewal(onRefused);
  registerPushNotificationsForChat(user.chatUserId, user.userId || null);
  return enterAsStored(user);
}

/** Needed because the data client reports only the loss of sessions that it had open. */
function watchRenewal(onRefused: () => void): void {
  const client = getOwnClient();
  const { subscription } = client.auth.onAuthStateChange((event, session) => {
    if (!session && event !== 'SIGNED_OUT') return;
    subscription.unsubscribe();
    if (!session && getOwnClient() === client) onRefused();
  }).data;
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
