// The session of the user who signed in on this phone:
// - Whoever needs a token asks `currentSession`, which renews the session if its token ends soon or was refused. Nothing
//   else renews it, and a renewal that fails isn't repeated until somebody asks again.
// - Only the sign-in service's own refusal ends a session. After any other answer it stays: a firewall may have answered,
//   or the server may be busy.
// - A token lasts by the phone's clock, however wrong that is.

import { GoTrueClient, type Session } from '@supabase/supabase-js';

import { createQueue } from '@/lib/state/createQueue';

import { SUPABASE_ANON_KEY, SUPABASE_URL } from '../config';
import { secureStore } from '../device/secureStore';
import { timeoutFetch } from '../timeoutFetch';

/** The client library's name for it. Earlier versions of the app have left the session there. */
const STORED_KEY = `sb-${new URL(SUPABASE_URL).hostname.split('.')[0]}-auth-token`;
/** The live connection must get the next token in time, and asks only once a minute in a hidden browser tab. */
const RENEWED_BEFORE_MS = 90_000;

let isHeld = false;
let signOuts = 0;
let suppressions = 0;
let onSessionLost: (() => void) | null = null;
let onTokenRenewed: ((session: Session) => void) | null = null;

const inTurn = createQueue();
/** By the refresh token that was sent. */
const renewals = new Map<string, Promise<Session | null>>();

/** Whether somebody is signed in, as far as the phone has read that. */
export const holdsSession = () => isHeld;

/**
 * The session with a token that the server takes, or null if nobody is signed in. Without one it fails like a request without
 * an answer. `refusedToken` is a token that the server has just refused.
 */
export async function currentSession(refusedToken?: string): Promise<Session | null> {
  const session = await inTurn(read);
  isHeld = session !== null;
  return session && withValidToken(session, refusedToken);
}

async function withValidToken(session: Session, refusedToken?: string): Promise<Session | null> {
  const { access_token, refresh_token, expires_at } = session;
  const msLeft = () => expires_at! * 1000 - Date.now();
  const isRefused = access_token === refusedToken;
  if (!isRefused && msLeft() > RENEWED_BEFORE_MS) return session;

  const renewal =
    renewals.get(refresh_token) ?? renew(refresh_token).finally(() => renewals.delete(refresh_token));
  renewals.set(refresh_token, renewal);
  return renewal.catch((error) => {
    if (isRefused || msLeft() <= 0) throw error;
    return session;
  });
}

async function renew(refreshToken: string): Promise<Session | null> {
  const next = await askForNext(refreshToken);
  const isStored = await inTurn(async () => {
    // The user may have signed out since, and somebody else signed in.
    if ((await read())?.refresh_token !== refreshToken) return false;
    await write(next);
    return true;
  });
  if (isStored && next) onTokenRenewed?.(next);
  if (isStored && !next && suppressions === 0) onSessionLost?.();
  return next;
}

/** Null if the service refuses to renew the session. Fails if it hasn't decided. */
async function askForNext(refresh_token: string): Promise<Session | null> {
  const answer = await timeoutFetch(`${SUPABASE_URL}/auth/v1/token?grant_type=refresh_token`, {
    method: 'POST',
    headers: { apikey: SUPABASE_ANON_KEY, 'Content-Type': 'application/json' },
    body: JSON.stringify({ refresh_token }),
  });
  const body = (await answer.json().catch(() => null)) as (Session & { error_code?: string }) | null;
  if (answer.ok && body?.access_token) return endingByPhonesClock(body);
  if (answer.status === 400 && body?.error_code) return null;
  throw new TypeError('Network request failed: the session could not be renewed');
}

/** The service says by its own clock when a token ends. */
const endingByPhonesClock = (session: Session): Session => ({
  ...session,
  expires_at: Math.floor(Date.now() / 1000) + session.expires_in,
});

/**
 * Asks the server whether it still accepts the session: null if not, or if there is none. Fails if the server hasn't decided.
 */
export async function checkSession(): Promise<Session | null> {
  const session = await currentSession();
  if (!session) return null;
  const { error } = await signInService().getUser(session.access_token);
  return error ? currentSession(session.access_token) : session;
}

/** Signs in with a password. If that works, the phone has a new session, unless its user has signed out meanwhile. */
export async function openSession(credentials: { email: string; password: string }) {
  const begunAfter = signOuts;
  const answer = await signInService().signInWithPassword(credentials);
  const { session } = answer.data;
  if (session && signOuts === begunAfter) await keepSession(endingByPhonesClock(session));
  return answer;
}

/** Puts this session in the place of the phone's. */
export async function keepSession(session: Session): Promise<void> {
  await inTurn(() => write(session));
}

/** Forgets the session at once, and then asks the server to end it. Never fails. */
export async function endSession(): Promise<void> {
  signOuts += 1;
  isHeld = false;
  const session = await inTurn(async () => {
    const stored = await read().catch(() => null);
    await write(null).catch(() => {});
    return stored;
  });
  const ended = session && (await withValidToken(session).catch(() => null));
  if (ended) await signInService().admin.signOut(ended.access_token, 'local');
}

async function read(): Promise<Session | null> {
  return JSON.parse((await secureStore.get(STORED_KEY)) ?? 'null') as Session | null;
}

async function write(session: Session | null): Promise<void> {
  isHeld = session !== null;
  if (session) await secureStore.set(STORED_KEY, JSON.stringify(session));
  else await secureStore.remove(STORED_KEY);
}

let service: GoTrueClient | null = null;
const signInService = () => (service ??= openSignInService());

/**
 * A client for single questions to the sign-in service. It remembers the last session that it got, in `values`, but the phone
 * doesn't use that one, and nothing renews it.
 */
export function openSignInService(values = new Map<string, string>()): GoTrueClient {
  // In a browser, clients with the same key pass their events on to each other, even across tabs.
  const storageKey = `session-${Math.random().toString(36).slice(2)}`;
  const nameOf = (key: string) => key.replace(storageKey, STORED_KEY);
  return new GoTrueClient({
    url: `${SUPABASE_URL}/auth/v1`,
    headers: { apikey: SUPABASE_ANON_KEY, Authorization: `Bearer ${SUPABASE_ANON_KEY}` },
    fetch: timeoutFetch,
    flowType: 'pkce',
    autoRefreshToken: false,
    detectSessionInUrl: false,
    storageKey,
    storage: {
      getItem: (key) => values.get(nameOf(key)) ?? null,
      setItem: (key, value) => void values.set(nameOf(key), value),
      removeItem: (key) => void values.delete(nameOf(key)),
    },
  });
}

/** Called when the server ends the session without the app's doing. */
export function setOnSessionLost(callback: (() => void) | null): void {
  onSessionLost = callback;
}

/** Called each time the session gets a new access token, about every hour. */
export function setOnTokenRenewed(callback: ((session: Session) => void) | null): void {
  onTokenRenewed = callback;
}

/**
 * Call this with true before the app itself asks whether a session or a password holds, and with false afterwards, so that
 * the session doesn't count as lost.
 */
export function suppressSessionLost(on: boolean): void {
  suppressions = Math.max(0, suppressions + (on ? 1 : -1));
}
