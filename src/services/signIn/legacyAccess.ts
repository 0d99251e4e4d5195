import { mustBeOneself } from '../viewedPerson';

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

export function getAuthHeaders(): Record<string, string> {
  return { 'Content-Type': 'application/json', Authorization: `Bearer ${getUserToken()}` };
}

export function handle401Response(): never {
  if (!notified && onUnauthorized) {
    notified = true;
    onUnauthorized();
  }
  throw new UnauthorizedError();
}

/** Asks the legacy back end as the signed-in user; the caller's own headers win. */
export async function bubbleFetch(url: string, options: RequestInit = {}): Promise<Response> {
  if (options.method && options.method !== 'GET') mustBeOneself();
  const askedWith = getUserToken();
  const headers = new Headers(getAuthHeaders());
  new Headers(options.headers).forEach((value, name) => headers.set(name, value));
  const response = await fetch(url, { ...options, headers });
  if (response.status !== 401) return response;
  // A late answer to whoever was signed in before says nothing about this user.
  if (askedWith !== userToken) throw new UnauthorizedError();
  return handle401Response();
}
