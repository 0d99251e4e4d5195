import type { Session } from '@supabase/supabase-js';

import { storeUser, type AuthUser } from '../api/session/authUser';
import { restoreSession } from '../api/session/restore';
import { signInWithPassword, signInWithSession, type SignedIn } from '../api/session/signIn';
import { signOut } from '../api/session/signOut';
import { fetchUserProfileByAuthId, loadCachedUserProfile, type UserProfile } from '../api/userProfile';
import { messageOf } from '../lib/errorText';
import { createStore } from '../lib/store';
import { watchAppReturn } from '../services/appReturn';
import { isConfigured } from '../services/config';
import { setOnUnauthorized } from '../services/signIn/legacyAccess';
import {
  getCurrentAuthUserId,
  getDataClient,
  setOnSessionLost,
  setOnTokenRenewed,
} from '../services/supabaseData';

const PROFILE_FRESH_FOR_MS = 30_000;
const PROFILE_RETRY_MS = 3_000;
const NOT_CONFIGURED_MESSAGE =
  'Unable to connect to server. The app may not be configured correctly. Please contact support.';

export interface SessionState {
  /** Until it is known whether somebody is signed in. */
  isLoading: boolean;
  user: AuthUser | null;
  userProfile: UserProfile | null;
  configError: string | null;
}

const SIGNED_OUT: SessionState = { isLoading: false, user: null, userProfile: null, configError: null };

export type SessionStore = ReturnType<typeof createSession>;

/** Who is signed in, and everything that changes it. */
export function createSession() {
  const { current, change, subscribe } = createStore({ ...SIGNED_OUT, isLoading: true });
  let profileRetry: ReturnType<typeof setTimeout> | undefined;
  let profileAskedAt = 0;
  let signingOut: Promise<void> | null = null;

  function enter({ user, profile }: SignedIn): void {
    change({ ...SIGNED_OUT, user, userProfile: profile });
    clearTimeout(profileRetry);
    if (!profile) profileRetry = setTimeout(refreshProfile, PROFILE_RETRY_MS);
  }

  async function restore(): Promise<void> {
    if (!isConfigured()) {
      change({ ...SIGNED_OUT, configError: NOT_CONFIGURED_MESSAGE });
      return;
    }
    const signedIn = await restoreSession(signOutUnasked);
    if (signedIn) enter(signedIn);
    else change(SIGNED_OUT);
  }

  async function login(email: string, password: string): Promise<void> {
    enter(await signInWithPassword(email, password));
  }

  async function loginWithSession(session: Session): Promise<void> {
    enter(await signInWithSession(session));
  }

  /** Several refused requests may ask for it at once. */
  function logout(): Promise<void> {
    signingOut ??= signOut().finally(() => {
      signingOut = null;
      clearTimeout(profileRetry);
      change(SIGNED_OUT);
    });
    return signingOut;
  }

  function signOutUnasked(): void {
    logout().catch((error) => console.error('[Auth] Signing out failed:', messageOf(error)));
  }

  function patchUser(changes: Partial<AuthUser>): void {
    const { user } = current();
    if (!user) return;
    change({ user: { ...user, ...changes } });
    if (changes.userId && changes.userId !== user.userId) void showCachedProfile(changes.userId);
  }

  /** Until the server has answered, and without a network, nobody goes by another person's rights. */
  async function showCachedProfile(userId: string): Promise<void> {
    const userProfile = await loadCachedUserProfile(userId);
    const { user, userProfile: shown } = current();
    if (user?.userId === userId && shown?.id !== userId) change({ userProfile });
  }

  async function refreshProfile(): Promise<void> {
    const userId = current().user?.chatUserId;
    if (!userId) return;
    try {
      const userProfile = await fetchUserProfileByAuthId(userId);
      // An administrator may look at the app as somebody who is deactivated.
      const isRefused = userProfile.disabled && (await getCurrentAuthUserId()) === userId;
      if (current().user?.chatUserId !== userId) return;
      if (isRefused) signOutUnasked();
      else change({ userProfile });
    } catch {
      // The next return to the app tries again.
    }
  }

  async function getFreshChatToken(): Promise<string> {
    const { data } = await getDataClient().auth.getSession();
    if (!data.session?.access_token) throw new Error('No active session');
    return data.session.access_token;
  }

  /** Takes over the hosted token as it is now; false when there is none. */
  async function retryChatExchange(): Promise<boolean> {
    try {
      const chatToken = await getFreshChatToken();
      // Whoever is signing out leaves nothing behind.
      if (!current().user || signingOut) return false;
      await storeUser({ chatToken });
      patchUser({ chatToken });
      return true;
    } catch (error) {
      console.error('[Auth] Token refresh failed:', messageOf(error));
      return false;
    }
  }

  /** What is sent without the data client needs a token that is still valid. */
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
      if (!current().user || Date.now() - profileAskedAt < PROFILE_FRESH_FOR_MS) return;
      profileAskedAt = Date.now();
      void refreshProfile();
    });
    void restore();
    return () => {
      setOnSessionLost(null);
      setOnUnauthorized(null);
      setOnTokenRenewed(null);
      stopWatching();
      clearTimeout(profileRetry);
    };
  }

  return {
    current,
    subscribe,
    start,
    patchUser,
    operations: { login, loginWithSession, logout, refreshProfile, getFreshChatToken, retryChatExchange },
  };
}
