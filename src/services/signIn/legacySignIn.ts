import type { LegacyUserId } from '@/lib/ids';

import { assertConfigured, BUBBLE_API_BASE_URL, BUBBLE_WF_BASE_URL, HAS_LEGACY_SERVICE } from '../config';
import { sendAgainIfLost } from '../unsent/lostAnswer';

const DAY_MS = 24 * 60 * 60 * 1000;
const MIN_VALIDITY_MS = 60_000;
/** Short, because the user waits for the legacy sign-in even when the hosted one, which is enough, has long succeeded. */
const SIGN_IN_LIMIT_MS = 10_000;

export interface LegacyLogin {
  token: string;
  userId: LegacyUserId;
  firstName: string;
  email: string;
  /** In epoch milliseconds. */
  tokenExpires: number;
}

interface LoginAnswer {
  response?: { token?: string; user_id: string; expires?: unknown };
}

/**
 * The legacy back end has refused the sign-in; the message is for the user. Any other failure says nothing about the
 * password.
 */
export class LegacyRefusal extends Error {}

const REFUSED_MESSAGE = 'Login failed. Please check your email and password.';

export async function loginWithEmail(email: string, password: string): Promise<LegacyLogin> {
  assertConfigured();
  if (!HAS_LEGACY_SERVICE) throw new LegacyRefusal(REFUSED_MESSAGE);
  const signal = AbortSignal.timeout(SIGN_IN_LIMIT_MS);
  const answer = await sendAgainIfLost(() =>
    fetch(`${BUBBLE_WF_BASE_URL}/login`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ email, password }),
      signal,
    }),
  );
  if (answer.status >= 500) throw new Error(`The legacy sign-in answered ${answer.status}`);
  if (!answer.ok) throw new LegacyRefusal(REFUSED_MESSAGE);

  const { response } = (await answer.json()) as LoginAnswer;
  if (!response?.token) throw new LegacyRefusal('No token received from server.');
  return {
    token: response.token,
    userId: response.user_id,
    firstName: await readFirstName(response.user_id, response.token, signal),
    email,
    tokenExpires: normalizeTokenExpiry(response.expires),
  };
}

/** The user's first name, or an empty text: a missing name must keep nobody from signing in. */
async function readFirstName(userId: LegacyUserId, token: string, signal: AbortSignal): Promise<string> {
  try {
    const answer = await fetch(`${BUBBLE_API_BASE_URL}/user/${userId}`, {
      headers: { Authorization: `Bearer ${token}` },
      signal,
    });
    if (!answer.ok) return '';
    const { response } = (await answer.json()) as { response: { 'First Name'?: string } };
    return response['First Name'] ?? '';
  } catch {
    return '';
  }
}

/** The server tells an expiry in milliseconds, in seconds or as a lifetime in seconds: its size shows which. */
export function normalizeTokenExpiry(expires: unknown, now = Date.now()): number {
  if (typeof expires !== 'number' || !Number.isFinite(expires) || expires <= 0) return now + DAY_MS;
  if (expires >= 1e12) return expires;
  if (expires >= 1e9) return expires * 1000;
  return now + expires * 1000;
}

export function isTokenValid(tokenExpires: number): boolean {
  return tokenExpires > Date.now() + MIN_VALIDITY_MS;
}
