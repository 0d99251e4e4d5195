import type { Session } from '@supabase/supabase-js';
import { AppState } from 'react-native';

import { storeUser, type AuthUser } from '@/api/session/authUser';
import { restoreSession } from '@/api/session/restore';
import {
  ACCOUNT_DEACTIVATED_MESSAGE,
  signInWithPassword,
  signInWithSession,
  type SignedIn,
} from '@/api/session/signIn';
import { signOut } from '@/api/session/signOut';
import { fetchUserProfileByAuthId, loadCachedUserProfile, type UserProfile } from '@/api/userProfile';
import { messageOf } from '@/lib/text/errorText';
import { createStore } from '@/lib/state/store';
import { watchAppReturn } from '@/services/appReturn';
import { isConfigured } from '@/services/config';
import { whenConnected } from '@/services/connection';
import { forgetReads, forgetRefusals, queries } from '@/services/data/reads';
import { showNotice } from '@/services/push/devicePush';
import { registerIfMissing, releasePushToken } from '@/services/push/pushRegistration';
import { changeSession } from '@/services/signIn/changeSession';
import { setOnUnauthorized } from '@/services/signIn/legacyAccess';
import {
  checkSession,
  currentSession,
  setOnSessionLost,
  setOnTokenRenewed,
} from '@/services/signIn/ownSession';
import { getOwnAuthUserId } from '@/services/supabaseData';
import { endQuestions } from '@/services/waitingQuestions';

const PROFILE_FRESH_FOR_MS = 30_000;
const REFUSAL_PAUSE_MS = 10_000;
const PROFILE_RETRY_MS = 3_000;
const MAX_RETRY_MS = 60_000;
const SIGNED_OUT_MESSAGE = "You were signed out. Sign in again, or this phone won't ring for calls.";
const NOT_CONFIGURED_MESSAGE =
  'Unable to connect to server. The app may not be configured correctly. Please contact support.';

export interface SessionState {
  /** True until it is known whether somebody is signed in. */
  isLoading: boolean;
  user: AuthUser | null;
  /** Also says what the user may do. It is the phone's copy until the server has answered. */
  userProfile: UserProfile | null;
  configError: string | null;
  /** Why the user was signed out without having asked for it, if that is known. */
  outBecause: string | null;
}

const SIGNED_OUT: SessionState = {
  isLoading: false,
  user: null,
  userProfile: null,
  configError: null,
  outBecause: null,
};

export type SessionStore = ReturnType<typeof createSession>;

/** Who is signed in, and everything that changes it. */
export function createSession() {
  const { current, change, subscribe } = createStore({ ...SIGNED_OUT, isLoading: true });
  let profileRetry: ReturnType<typeof setTimeout> | undefined;
  let profileAskedAt = 0;
  let refusedAt = 0;
  let isProfileOld = false;
  let retryAfter = PROFILE_RETRY_MS;
  let signingOut: Promise<void> | null = null;

  async function enter({ user, profile }: SignedIn): Promise<void> {
    forgetRefusals();
    change({ ...SIGNED_OUT, user, userProfile: profile ?? (await loadCachedUserProfile(user.userId)) });
    if (profile) isProfileOld = false;
    else retryProfile();
  }

  async function restore(): Promise<void> {
    if (!isConfigured()) {
      change({ ...SIGNED_OUT, configError: NOT_CONFIGURED_MESSAGE });
      return;
    }
    const signedIn = await restoreSession();
    if (signedIn) await enter(signedIn);
    else change(SIGNED_OUT);
  }

  async function login(email: string, password: string): Promise<void> {
    await changeSession(async () => enter(await signInWithPassword(email, password)));
  }

  /** Call this within a `changeSession`. */
  async function loginWithSession(session: Session): Promise<void> {
    await enter(await signInWithSession(session));
  }

  /** Signs out. Several refused requests may ask for that at once. */
  function endSession(outBecause: string | null = null): Promise<void> {
    signingOut ??= signOut().finally(() => {
      signingOut = null;
      clearTimeout(profileRetry);
      isProfileOld = false;
      endQuestions();
      change({ ...SIGNED_OUT, outBecause });
      if (outBecause && AppState.currentState === 'background')
        void showNotice({ title: 'Signed out', body: outBecause, data: {} }).catch(() => {});
    });
    return signingOut;
  }

  const logout = () => endSession();
  const isSignedIn = () => current().user !== null;

  function signOutUnasked(outBecause = SIGNED_OUT_MESSAGE): void {
    endSession(outBecause).catch((error) => console.error('[Auth] Signing out failed:', messageOf(error)));
  }

  function patchUser(changes: Partial<AuthUser>): void {
    const { user } = current();
    if (!user) return;
    const isSomebodyElse = changes.userId !== undefined && changes.userId !== user.userId;
    if (isSomebodyElse) void forgetReads();
    // Without the last profile, so that nobody goes by another person's rights.
    change({ user: { ...user, ...changes }, ...(isSomebodyElse && { userProfile: null }) });
    if (isSomebodyElse) void showCachedProfile(changes.userId!);
  }

  async function showCachedProfile(userId: string): Promise<void> {
    const cached = await loadCachedUserProfile(userId);
    const { user, userProfile } = current();
    if (user?.userId === userId && !userProfile) change({ userProfile: cached });
  }

  /** Reads the user's profile, and returns whether the server has sent it. After a failure it is read again by itself. */
  async function refreshProfile(): Promise<boolean> {
    const userId = current().user?.chatUserId;
    if (!userId) return false;
    try {
      // An administrator may see the app as somebody who is deactivated. What counts is whether their own account is.
      const account = await getOwnAuthUserId();
      const ownProfile = await fetchUserProfileByAuthId(account);
      const isRefused = ownProfile.disabled;
      const userProfile =
        isRefused || account === userId ? ownProfile : await fetchUserProfileByAuthId(userId);
      if (current().user?.chatUserId !== userId) return false;
      clearTimeout(profileRetry);
      isProfileOld = false;
      retryAfter = PROFILE_RETRY_MS;
      if (isRefused) signOutUnasked(ACCOUNT_DEACTIVATED_MESSAGE);
      else change({ userProfile });
      return true;
    } catch {
      if (current().user?.chatUserId === userId) retryProfile();
      // If the server has ended the session, this signs the user out.
      void checkSession().catch(() => {});
      return false;
    }
  }

  function retryProfile(): void {
    isProfileOld = true;
    clearTimeout(profileRetry);
    profileRetry = setTimeout(refreshProfile, retryAfter);
    retryAfter = Math.min(2 * retryAfter, MAX_RETRY_MS);
  }

  async function getFreshChatToken(): Promise<string> {
    const session = await currentSession();
    if (!session) throw new Error('No active session');
    return session.access_token;
  }

  /** Takes over the current hosted token. Returns whether that worked. */
  async function retryChatExchange(): Promise<boolean> {
    try {
      const chatToken = await getFreshChatToken();
      // A user who is signing out must leave no token behind.
      if (!current().user || signingOut) return false;
      await storeUser({ chatToken });
      patchUser({ chatToken });
      return true;
    } catch (error) {
      console.error('[Auth] Token refresh failed:', messageOf(error));
      return false;
    }
  }

  /** Takes over a renewed token: requests that don't go through the data client need a valid one. */
  function takeOverToken({ user, access_token }: Session): void {
    // While an administrator looks at the app as somebody else, the user's token is that person's.
    if (current().user?.chatUserId === user.id) patchUser({ chatToken: access_token });
  }

  /** Restores the session and follows what happens to it until the returned function is called. */
  function start(): () => void {
    setOnSessionLost(signOutUnasked);
    setOnUnauthorized(signOutUnasked);
    setOnTokenRenewed(takeOverToken);
    const stopWatching = watchAppReturn(() => {
      registerIfMissing();
      if (!current().user || Date.now() - profileAskedAt < PROFILE_FRESH_FOR_MS) return;
      profileAskedAt = Date.now();
      void refreshProfile();
    });
    // A user who is refused data that a screen has shown them may have lost the right to it. With the new profile that
    // screen closes.
    const stopHearing = queries.getQueryCache().subscribe((event) => {
      if (event.type !== 'updated' || event.action.type !== 'error' || !current().user) return;
      const { code } = event.action.error as { code?: unknown };
      if (code !== '42501' || event.query.state.data === undefined) return;
      if (Date.now() - refusedAt < REFUSAL_PAUSE_MS) return;
      refusedAt = Date.now();
      void refreshProfile();
    });
    const stopWaiting = whenConnected(() => {
      void releasePushToken();
      registerIfMissing();
      if (isProfileOld) void refreshProfile();
    });
    void releasePushToken();
    void restore();
    return () => {
      setOnSessionLost(null);
      setOnUnauthorized(null);
      setOnTokenRenewed(null);
      stopWatching();
      stopHearing();
      stopWaiting();
      clearTimeout(profileRetry);
    };
  }

  return {
    current,
    subscribe,
    start,
    patchUser,
    operations: {
      login,
      loginWithSession,
      logout,
      isSignedIn,
      refreshProfile,
      getFreshChatToken,
      retryChatExchange,
    },
  };
}
