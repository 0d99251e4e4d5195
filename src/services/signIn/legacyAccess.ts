import { checkMayChange } from '../viewedPerson';

let userToken: string | null = null;
let onUnauthorized: (() => void) | null = null;
/** Several requests may be refused at once, but the user signs out only once. */
let notified = false;

export class UnauthorizedError extends Error {
  override name = 'UnauthorizedError';

  constructor(message = 'Session expired. Please log in again.') {
    super(message);
  }
}

export function setUserToken(token: string | null): void {
  userToken = token || null;
  if (!userToken) notified = false;
}

export function getUserToken(): string {
  if (!userToken) throw new Error('No authentication token available. Please log in.');
  return userToken;
}

export function setOnUnauthorized(callback: (() => void) | null): void {
  onUnauthorized = callback;
}

export function handle401Response(): never {
  if (!notified && onUnauthorized) {
    notified = true;
    onUnauthorized();
  }
  throw new UnauthorizedError();
}

/**
 * Sends a request to the legacy back end. An administrator who sees the app as somebody else can change nothing there. An
 * expired token signs nobody out.
 */
export async function legacyFetch(
  url: string,
  options: RequestInit = {},
  token = getUserToken(),
): Promise<Response> {
  if (options.method && options.method !== 'GET') checkMayChange();
  const headers = new Headers({ 'Content-Type': 'application/json', Authorization: `Bearer ${token}` });
  new Headers(options.headers).forEach((value, name) => headers.set(name, value));
  return fetch(url, { ...options, headers });
}

/** Like `legacyFetch`, for requests that need the signed-in user. An expired token signs them out. */
export async function bubbleFetch(url: string, options?: RequestInit): Promise<Response> {
  const askedWith = getUserToken();
  const response = await legacyFetch(url, options);
  if (response.status !== 401) return response;
  // A late answer to the last user says nothing about this one.
  if (askedWith !== userToken) throw new UnauthorizedError();
  return handle401Response();
}
