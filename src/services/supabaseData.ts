import { createSupabaseClient, type HostedClient } from '@sentrova/api';
import {
  isAuthRetryableFetchError,
  type AuthChangeEvent,
  type FunctionInvokeOptions,
  type REALTIME_SUBSCRIBE_STATES,
  type RealtimeChannel,
  type Session,
} from '@supabase/supabase-js';
import { AppState, type AppStateStatus, type NativeEventSubscription } from 'react-native';

import { muteAlerts } from './alertQueue';
import { answeredFetch, asksForSession, refusal, UNANSWERED } from './answeredFetch';
import { SUPABASE_ANON_KEY, SUPABASE_URL } from './config';
import { isConnected } from './connection';
import { withServersWords } from './edgeEnvelope';
import { openSessionStore } from './sessionStore';
import { timeoutFetch } from './timeoutFetch';
import { viewedPerson } from './viewedPerson';

export type DataClient = HostedClient;

const NOT_RENEWED_MESSAGE = 'Network request failed: the session could not be renewed';

interface RunningClient {
  client: DataClient;
  end(options: { signOut: boolean }): void;
}

let current: RunningClient | null = null;
/** A legacy token: while there is one, the client speaks with it in place of a hosted session. */
let dataToken: string | null = null;
let sessionKnown = false;
let suppressions = 0;
let onSessionLost: (() => void) | null = null;
let onTokenRenewed: ((session: Session) => void) | null = null;
let foregroundListener: NativeEventSubscription | null = null;
let lastAppState: AppStateStatus = AppState.currentState;
let channelsOpened = 0;

/**
 * The client of the hosted back end. It speaks for the signed-in user or, when an administrator sees the app as somebody
 * else, for that person. Ask for it each time: a sign-out replaces it.
 */
export const getDataClient = (): DataClient => viewedPerson()?.client ?? getOwnClient();

/** Identifies in whose name the back end is asked now. Compare two results to learn whether that has changed. */
export const whoAsks = (): object | null => viewedPerson() ?? current;

/** The client of the user who signed in on this phone, also while they see the app as somebody else. */
export function getOwnClient(): DataClient {
  current ??= dataToken ? makeTokenClient(dataToken) : makeSessionClient();
  return current.client;
}

export interface SpareClient {
  auth: DataClient['auth'];
  /** Ends the phone's session, and puts the spare one in its place. */
  takePlace(): Promise<void>;
  drop(): void;
}

/** Opens a client for a session that isn't the phone's, at least not yet. The session is stored in `values`. */
export function openSpareClient(values: Map<string, string>): SpareClient {
  const spare = makeSessionClient(values);
  return {
    auth: spare.client.auth,
    async takePlace() {
      if (current === spare) return;
      dropClient({ signOut: true });
      current = spare;
      sessionKnown = true;
      await spare.attach();
    },
    drop: () => spare.end({ signOut: true }),
  };
}

function makeSessionClient(spareValues?: Map<string, string>) {
  const { storage, storageKey, holdsSession, detach, attach } = openSessionStore(spareValues);
  let hasSignedOut = false;
  const client = createSupabaseClient(SUPABASE_URL, SUPABASE_ANON_KEY, {
    persistSession: true,
    storage,
    storageKey,
    fetch: answeredFetch(async (input, init) => {
      // Without a valid token the client sends its request as a stranger, and would be told that there is no data.
      const isStranger = isAskedAsStranger(input, init);
      // The renewal has had its time, so this counts as a request whose time is up, which the client doesn't repeat.
      if (isStranger && (await holdsSession())) throw new DOMException(NOT_RENEWED_MESSAGE, 'AbortError');
      if (asksForSession(input)) return sessionAnswer(input, await timeoutFetch(input, init));
      // Screens may still send requests after a sign-out. The server would refuse them all.
      const asking = isStranger && isForMembers(String(input)) ? refuseStranger() : timeoutFetch(input, init);
      const answer = await asking.finally(() => hasSignedOut && muteAlerts());
      // Whatever the app did with this answer would happen in the name of the next user.
      if (hasSignedOut) throw new DOMException('Signed out', 'AbortError');
      return answer;
    }),
  });
  renewAtEachRequest(client.auth);
  const { subscription } = client.auth.onAuthStateChange((event, session) => {
    if (current?.client === client) followSession(event, session);
  }).data;
  refreshInForeground();

  return {
    client,
    attach,
    end({ signOut }: { signOut: boolean }) {
      hasSignedOut = signOut;
      subscription.unsubscribe();
      if (signOut) detach();
      const ended = signOut ? client.auth.signOut({ scope: 'local' }).catch(() => {}) : Promise.resolve();
      void ended.finally(() => client.auth.dispose());
    },
  };
}

function isAskedAsStranger(input: RequestInfo | URL, init?: RequestInit): boolean {
  return (
    !asksForSession(input) &&
    new Headers(init?.headers).get('authorization') === `Bearer ${SUPABASE_ANON_KEY}`
  );
}

/**
 * Whether only signed-in users may use this address. That is so for all tables and procedures, except the one that ends a
 * phone's pushes after a sign-out.
 */
const isForMembers = (address: string) =>
  address.startsWith(`${SUPABASE_URL}/rest/`) && !address.includes('/rpc/release_push_token');

const refuseStranger = async () => refusal(401, { code: '42501', message: 'Nobody is signed in' });

/**
 * After a failed renewal the client tries none for a minute, and every request would fail until then. It notes the failure
 * in a field, which seems empty while the phone has a network.
 */
function renewAtEachRequest(auth: DataClient['auth']): void {
  let lastFailure: unknown = null;
  Object.defineProperty(auth, 'lastRefreshFailure', {
    get: () => (isConnected() ? null : lastFailure),
    set: (failure: unknown) => (lastFailure = failure),
  });
}

/** The client ends the session when its renewal is refused, but a busy server only wants to be asked again. */
function sessionAnswer(input: RequestInfo | URL, answer: Response): Response {
  const isBusy = answer.status === 409 || answer.status === 429;
  if (isBusy && String(input).includes('grant_type=refresh_token')) {
    return new Response(null, { status: UNANSWERED });
  }
  return expiringByPhonesClock(answer);
}

/**
 * The server says by its own clock when a token expires, so a phone that is an hour fast would renew it before every
 * request. Without `expires_at` the client counts the token's lifetime from now.
 */
function expiringByPhonesClock(answer: Response): Response {
  const read = answer.json.bind(answer);
  answer.json = async () => {
    const { expires_at: _, ...body } = (await read()) as { expires_at?: number };
    return body;
  };
  return answer;
}

function makeTokenClient(token: string): RunningClient {
  const client = createSupabaseClient(SUPABASE_URL, SUPABASE_ANON_KEY, {
    bearerToken: token,
    fetch: answeredFetch(timeoutFetch),
  });
  return { client, end() {} };
}

function followSession(event: AuthChangeEvent, session: Session | null): void {
  const lost = sessionKnown && !session && event === 'SIGNED_OUT';
  sessionKnown = session !== null;
  if (lost && suppressions === 0) onSessionLost?.();
  if (session && event === 'TOKEN_REFRESHED') onTokenRenewed?.(session);
}

/** Reads the session when the app comes back: this renews an expired access token before screens need it. */
function refreshInForeground(): void {
  foregroundListener ??= AppState.addEventListener('change', (state) => {
    const wasAway = lastAppState === 'background' || lastAppState === 'inactive';
    lastAppState = state;
    if (wasAway && state === 'active' && sessionKnown) {
      current?.client.auth.getSession().catch(() => {});
    }
  });
}

/** Whether there is a user in whose name the hosted back end can be asked. */
export function hasDataToken(): boolean {
  return sessionKnown || dataToken !== null;
}

export function getDataToken(): string | null {
  return dataToken;
}

/** Uses this legacy token from now on or, with null, a hosted session again. A live hosted session stays. */
export function setDataToken(token: string | null): void {
  if (token === dataToken) return;
  if (token && !dataToken && sessionKnown && current) return;
  dropClient({ signOut: false });
  dataToken = token;
  sessionKnown = token !== null;
}

/** Ends the session on this phone at once, and asks the server to end it, too. */
export function clearDataClient(): void {
  foregroundListener?.remove();
  foregroundListener = null;
  dropClient({ signOut: true });
  dataToken = null;
  sessionKnown = false;
}

function dropClient(options: { signOut: boolean }): void {
  if (!current) return;
  current.client.removeAllChannels().catch(() => {});
  current.end(options);
  current = null;
}

/**
 * The session of the user who signed in on this phone. If it has expired and can't be renewed now, this fails like a request
 * without an answer.
 */
export async function getOwnSession(): Promise<Session> {
  const { data, error } = await getOwnClient().auth.getSession();
  if (isAuthRetryableFetchError(error)) throw new TypeError(NOT_RENEWED_MESSAGE);
  if (!data.session) throw new Error('Not signed in to complete this action — please log out and back in.');
  return data.session;
}

/** Whether the hosted back end can be asked now. */
export async function ensureDataAuthReady(): Promise<boolean> {
  if (dataToken) return true;
  return getOwnSession().then(
    () => true,
    () => false,
  );
}

export async function getCurrentAuthUserId(): Promise<string> {
  const viewedId = readSubject(viewedPerson()?.token ?? '');
  return viewedId ?? getOwnAuthUserId();
}

export async function getOwnAuthUserId(): Promise<string> {
  return readSubject(dataToken ?? '') ?? (await getOwnSession()).user.id;
}

function readSubject(token: string): string | null {
  try {
    const payload = token.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/');
    const claims = JSON.parse(atob(payload.padEnd(Math.ceil(payload.length / 4) * 4, '='))) as {
      sub?: unknown;
    };
    return typeof claims.sub === 'string' ? claims.sub : null;
  } catch {
    return null;
  }
}

/** Called when the hosted session ends without the app's doing, as when the server refuses to renew it. */
export function setOnSessionLost(callback: (() => void) | null): void {
  onSessionLost = callback;
}

/** Called each time the hosted session gets a new access token, about every hour. */
export function setOnTokenRenewed(callback: ((session: Session) => void) | null): void {
  onTokenRenewed = callback;
}

/**
 * Call this with true before the app itself ends a session, and with false afterwards, so that the session doesn't count as
 * lost.
 */
export function suppressSessionLost(on: boolean): void {
  suppressions = Math.max(0, suppressions + (on ? 1 : -1));
}

/**
 * Calls a server function. An error says what the function said, or that it couldn't be reached, or else `failure` and the
 * status.
 */
export async function invokeEdgeFunction<Answer = unknown>(
  name: string,
  options: FunctionInvokeOptions = {},
  failure?: string,
) {
  return withServersWords(await getDataClient().functions.invoke<Answer>(name, options), failure);
}

/** Opens a channel of its own for each caller, so that two screens can follow one feed. */
export function subscribeChannel(
  client: DataClient,
  name: string,
  build: (channel: RealtimeChannel) => RealtimeChannel,
  onStatus?: (status: REALTIME_SUBSCRIBE_STATES, error?: Error) => void,
): { unsubscribe(): void } {
  const channel = build(client.channel(`${name}#${++channelsOpened}`)).subscribe(onStatus);
  return { unsubscribe: () => void client.removeChannel(channel) };
}
