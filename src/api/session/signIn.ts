import type { Session } from '@supabase/supabase-js';

import type { AccountId, LegacyUserId } from '@/lib/ids';
import { withTimeLimit } from '@/lib/time/timeLimit';
import {
  askForHostedSession,
  hasNoVerdict,
  markSupabaseMigrated,
  PasswordMismatchError,
  tryNativeAuth,
} from '@/services/signIn/hostedSignIn';
import { setUserToken } from '@/services/signIn/legacyAccess';
import { LegacyRefusal, loginWithEmail, type LegacyLogin } from '@/services/signIn/legacySignIn';
import { endSession } from '@/services/signIn/ownSession';
import { registerPushNotificationsForChat } from '@/services/push/pushRegistration';
import { renewBiometricCredentials } from '@/services/signIn/savedCredentials';

import { askAheadForShifts } from '../shifts/queries';
import { initializeStatesCache } from '../usStates';
import { fetchUserProfile, fetchUserProfileByAuthId, type UserProfile } from '../userProfile';

import { forgetStoredUser, readStoredUser, storeUser, type AuthUser } from './authUser';
import { keepWorkFor } from './keptWork';

export interface SignedIn {
  user: AuthUser;
  /** Null if the profile couldn't be read: people can sign in without it. */
  profile: UserProfile | null;
}

export const ACCOUNT_DEACTIVATED_MESSAGE = [
  'Your Sentrova account has been deactivated.',
  'If you believe this is a mistake, please contact your administrator.',
].join('\n\n');

const PASSWORD_UPDATED_MESSAGE = [
  'Your Sentrova password has been updated.',
  'Please use your current Sentrova password — not your old password from the previous system.',
  'If you don\'t know it, tap "Forgot password?" below to reset it.',
].join('\n\n');

/** People with a slow connection come in without a profile after this time. The profile follows soon. */
const PROFILE_LIMIT_MS = 10_000;

const UNFINISHED_MESSAGE = "We couldn't complete your sign-in. Please check your connection and try again.";

export class AccountDeactivatedError extends Error {
  constructor() {
    super(ACCOUNT_DEACTIVATED_MESSAGE);
  }
}

/** Signs in at both back ends, or at the hosted one alone if the legacy one fails. Fails with a text for the user. */
export async function signInWithPassword(email: string, password: string): Promise<SignedIn> {
  // Both back ends are asked at once: on a bad signal every wait for an answer is long.
  const hosted = askForHostedSession(email, password);
  let legacy: LegacyLogin;
  try {
    legacy = await loginWithEmail(email, password);
  } catch (failure) {
    const { data, error } = await hosted;
    if (data.session) {
      await renewBiometricCredentials(email, password).catch(() => {});
      return signInWithSession(data.session);
    }
    const bothRefused = failure instanceof LegacyRefusal && !hasNoVerdict(error);
    throw bothRefused ? failure : new Error(UNFINISHED_MESSAGE);
  }

  const signedIn = await signInAfterLegacy(legacy, password, hosted).catch((error) => {
    throw error instanceof PasswordMismatchError ? new Error(PASSWORD_UPDATED_MESSAGE) : error;
  });
  if (!signedIn) throw new Error(UNFINISHED_MESSAGE);
  await renewBiometricCredentials(email, password).catch(() => {});
  return signedIn;
}

/** Adds the hosted session to a legacy sign-in; null when there is none to be had now. */
export async function signInAfterLegacy(
  legacy: LegacyLogin,
  password: string,
  hosted?: ReturnType<typeof askForHostedSession>,
): Promise<SignedIn | null> {
  const session = await tryNativeAuth(legacy.email, password, legacy.token, legacy.userId, hosted);
  if (!session) return null;
  await keepWorkFor(session.user.id);
  // Only signed-in people may read profiles, so whether the account is active shows no earlier.
  const profile = await readProfile(session.user.id, legacy.userId);
  await refuseDeactivated(profile);

  const user: AuthUser = { ...legacy, chatToken: session.access_token, chatUserId: session.user.id };
  await storeUser(user);
  await begin(user);
  return { user, profile };
}

export async function signInWithSession(session: Session): Promise<SignedIn> {
  await keepWorkFor(session.user.id);
  const stored = await readStoredUserOf(session.user.id);
  return enterWithSession(session, stored, await readProfile(session.user.id, stored?.userId));
}

export async function enterWithSession(
  session: Session,
  stored: AuthUser | null,
  profile: UserProfile | null,
): Promise<SignedIn> {
  await refuseDeactivated(profile);

  const identity = {
    token: stored?.token ?? '',
    userId: profile?.id || (stored?.userId ?? ''),
    firstName: stored?.firstName || profile?.firstName || profile?.fullName || '',
    email: session.user.email || (stored?.email ?? ''),
    chatToken: session.access_token,
    chatUserId: session.user.id,
  };
  await storeUser(identity);
  const user: AuthUser = { ...identity, tokenExpires: (session.expires_at ?? 0) * 1000 };
  await begin(user);
  return { user, profile };
}

/** What the phone has stored of this user. What is left of another user is removed, so that it is never used here. */
async function readStoredUserOf(hostedUserId: AccountId): Promise<AuthUser | null> {
  const stored = await readStoredUser();
  if (!stored.chatUserId || stored.chatUserId === hostedUserId) return stored;
  await forgetStoredUser();
  return null;
}

/** Null when it can't be read now. */
export async function readProfile(
  hostedUserId: AccountId,
  legacyUserId?: LegacyUserId,
): Promise<UserProfile | null> {
  // The profile tells the home state's name once the states are there.
  initializeStatesCache().catch(() => {});
  if (legacyUserId) askAheadForShifts(legacyUserId);
  const reading = fetchUserProfileByAuthId(hostedUserId).catch((error) => {
    if (!legacyUserId) throw error;
    return fetchUserProfile(legacyUserId);
  });
  return withTimeLimit(reading, PROFILE_LIMIT_MS, 'users').catch(() => null);
}

async function refuseDeactivated(profile: UserProfile | null): Promise<void> {
  if (!profile?.disabled) return;
  await endSession();
  throw new AccountDeactivatedError();
}

async function begin(user: AuthUser): Promise<void> {
  await markSupabaseMigrated();
  setUserToken(user.token);
  if (user.chatUserId) registerPushNotificationsForChat(user.chatUserId, user.userId || null);
}
