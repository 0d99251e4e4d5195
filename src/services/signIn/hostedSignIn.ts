import {
  AuthUnknownError,
  isAuthRetryableFetchError,
  type AuthError,
  type AuthTokenResponsePassword,
  type Session,
} from '@supabase/supabase-js';

import type { LegacyUserId } from '@/lib/ids';

import { isUnanswered, sendAgainIfLost } from '../unsent/lostAnswer';
import { secureStore } from '../device/secureStore';
import { postToFunction } from '../serverFunction';

import { openSession } from './ownSession';

export const PASSWORD_MISMATCH_CODE = 'SENTROVA_PASSWORD_MISMATCH';

/** The legacy back end took the password, but the hosted account has or needs another one. */
export class PasswordMismatchError extends Error {
  readonly code = PASSWORD_MISMATCH_CODE;

  constructor() {
    super(PASSWORD_MISMATCH_CODE);
  }
}

interface Credentials {
  email: string;
  password: string;
}

type HostedAnswer = Promise<AuthTokenResponsePassword>;

export function askForHostedSession(email: string, password: string): HostedAnswer {
  return sendAgainIfLost(async () => {
    const answer = await openSession({ email: email.toLowerCase(), password });
    if (isUnanswered(answer.error)) throw answer.error!;
    return answer;
  }).catch((error: AuthError) => ({ data: { user: null, session: null }, error }));
}

/**
 * Opens the hosted session that belongs to a legacy sign-in. A user without a hosted account gets one with the same
 * password. Null when that doesn't work now; fails only with a `PasswordMismatchError`. `asked` is the request for the
 * session, which may be under way already.
 */
export async function tryNativeAuth(
  email: string,
  password: string,
  legacyToken: string,
  legacyUserId: LegacyUserId,
  asked = askForHostedSession(email, password),
): Promise<Session | null> {
  const credentials = { email: email.toLowerCase(), password };
  try {
    return (await sessionOf(asked)) ?? (await migrate(credentials, legacyToken, legacyUserId));
  } catch (error) {
    if (error instanceof PasswordMismatchError) throw error;
    return null;
  }
}

/** Null when the server refuses; fails when it hasn't decided. */
async function sessionOf(asked: HostedAnswer): Promise<Session | null> {
  const { data, error } = await asked;
  if (hasNoVerdict(error)) throw error;
  return data.session;
}

/** Whether the server hasn't decided about a sign-in: it is down or busy, or a hotspot has answered in its place. */
export function hasNoVerdict(error: AuthError | null): boolean {
  return isAuthRetryableFetchError(error) || error instanceof AuthUnknownError || error?.status === 429;
}

async function migrate(
  credentials: Credentials,
  legacyToken: string,
  legacyUserId: LegacyUserId,
): Promise<Session | null> {
  const account = {
    email: credentials.email,
    bubble_token: legacyToken,
    bubble_user_id: legacyUserId,
    new_password: credentials.password,
  };
  const answer = await sendAgainIfLost(() => postToFunction('bubble-auth-migrate', account));
  const hadAccount = answer.status === 409;
  if (!answer.ok && !hadAccount) {
    if (await isPasswordTooShort(answer)) throw new PasswordMismatchError();
    return null;
  }
  const session = await sessionOf(askForHostedSession(credentials.email, credentials.password));
  if (!session && hadAccount) throw new PasswordMismatchError();
  return session;
}

async function isPasswordTooShort(answer: Response): Promise<boolean> {
  const body = (await answer.json().catch(() => null)) as { error?: unknown } | null;
  return /6 characters|too short/i.test(String(body?.error));
}

const MIGRATED_KEY = 'sentrova_supabase_migrated';

export async function markSupabaseMigrated(): Promise<void> {
  await secureStore.set(MIGRATED_KEY, 'true');
}

export async function clearSupabaseMigrated(): Promise<void> {
  await secureStore.remove(MIGRATED_KEY);
}
