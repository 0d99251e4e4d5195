import type { HostedClient } from '@sentrova/api';
import {
  REALTIME_SUBSCRIBE_STATES,
  type FunctionInvokeOptions,
  type RealtimeChannel,
  type Session,
} from '@supabase/supabase-js';

import { muteAlerts } from './alertQueue';
import { makeDataClient } from './dataClient';
import { withServersWords } from './edgeEnvelope';
import { currentSession, endSession, holdsSession } from './signIn/ownSession';
import { timeoutFetch } from './timeoutFetch';
import { viewedPerson } from './viewedPerson';

export type DataClient = HostedClient;

let ownClient: DataClient | null = null;
/** Stands for whoever is signed in on this phone. A sign-out replaces it. */
let ownUser = {};
/** A legacy token: while there is one, the client speaks with it in place of a hosted session's. */
let dataToken: string | null = null;
let channelsOpened = 0;

/**
 * The client of the hosted back end. It speaks for the signed-in user or, when an administrator sees the app as somebody else,
 * for that person. Ask for it each time: a sign-out replaces it.
 */
export const getDataClient = (): DataClient => viewedPerson()?.client ?? getOwnClient();

/** Identifies in whose name the back end is asked now. Compare two results to learn whether that has changed. */
export const whoAsks = (): object => viewedPerson() ?? ownUser;

/** The client of the user who signed in on this phone, also while they see the app as somebody else. */
export const getOwnClient = (): DataClient => (ownClient ??= makeOwnClient());

function makeOwnClient(): DataClient {
  const user = ownUser;
  /** Whatever the app did with an answer after a sign-out would happen in the name of the next user. */
  async function unlessSignedOut<Answer>(asking: Promise<Answer>): Promise<Answer> {
    const answer = await asking.finally(() => user !== ownUser && muteAlerts());
    if (user !== ownUser) throw new DOMException('Signed out', 'AbortError');
    return answer;
  }
  return makeDataClient(
    (refusedToken) => unlessSignedOut(ownToken(refusedToken)),
    (...request) => unlessSignedOut(timeoutFetch(...request)),
  );
}

const ownToken = async (refusedToken?: string) =>
  dataToken ?? (await currentSession(refusedToken))?.access_token ?? null;

/** Whether there is a user in whose name the hosted back end can be asked. */
export function hasDataToken(): boolean {
  return holdsSession() || dataToken !== null;
}

export function getDataToken(): string | null {
  return dataToken;
}

/** Uses this legacy token from now on or, with null, a hosted session again. A live hosted session stays. */
export function setDataToken(token: string | null): void {
  if (!token || !holdsSession()) dataToken = token;
}

/** Ends the session on this phone at once, and asks the server to end it, too. */
export function clearDataClient(): void {
  ownClient?.removeAllChannels().catch(() => {});
  ownClient = null;
  ownUser = {};
  dataToken = null;
  void endSession();
}

/** The session of the user who signed in on this phone. `refusedToken` is a token that the server has just refused. */
export async function getOwnSession(refusedToken?: string): Promise<Session> {
  const session = await currentSession(refusedToken);
  if (!session) throw new Error('Not signed in to complete this action — please log out and back in.');
  return session;
}

/** Whether the hosted back end can be asked now. */
export async function ensureDataAuthReady(): Promise<boolean> {
  return ownToken().then(
    (token) => token !== null,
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
  const channel = build(client.channel(`${name}#${++channelsOpened}`));
  function join(): void {
    // The channel may have been removed while it waited for its token.
    if (!client.getChannels().includes(channel)) return onStatus?.(REALTIME_SUBSCRIBE_STATES.CLOSED);
    channel.subscribe((status, error) => {
      // It tries again by itself. Its token may have ended, as while the app was in the background.
      if (status === REALTIME_SUBSCRIBE_STATES.CHANNEL_ERROR) void client.realtime.setAuth();
      onStatus?.(status, error);
    });
  }
  void client.realtime.setAuth().then(join);
  return { unsubscribe: () => void client.removeChannel(channel) };
}
