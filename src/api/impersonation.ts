import type { AccountId, LegacyUserId } from '../lib/ids';
import { sendAgainIfLost } from '../services/unsent/lostAnswer';
import { postToFunction } from '../services/serverFunction';

/** What an administrator gets to see the app as somebody else. */
export interface ImpersonationGrant {
  /** The viewed person's hosted access token. */
  chatToken: string;
  chatUserId: AccountId;
  /** In seconds. */
  expiresIn: number;
  displayName: string;
  userLevel: number;
  bubbleUserId: LegacyUserId;
  email: string;
}

interface Answer {
  access_token?: string;
  chat_user_id?: string;
  expires_in?: number;
  display_name?: string;
  user_level?: number;
  bubble_user_id?: string;
  email?: string;
  error?: unknown;
}

const TIME_LIMIT_MS = 10_000;

/** Fails with a sentence for the user. */
export async function impersonateUser(
  adminToken: string,
  legacyUserId: LegacyUserId,
): Promise<ImpersonationGrant> {
  const response = await ask(adminToken, legacyUserId);
  const answer = (await response.json().catch(() => null)) as Answer | null;
  if (!response.ok) {
    throw new Error(
      typeof answer?.error === 'string' && answer.error ? answer.error : 'Impersonation failed.',
    );
  }
  if (!answer?.access_token || !answer.chat_user_id) {
    throw new Error('Impersonation did not return a valid session.');
  }
  return {
    chatToken: answer.access_token,
    chatUserId: answer.chat_user_id,
    expiresIn: answer.expires_in ?? 0,
    displayName: answer.display_name || 'Unknown',
    userLevel: answer.user_level ?? 1,
    bubbleUserId: answer.bubble_user_id || legacyUserId,
    email: answer.email ?? '',
  };
}

async function ask(userToken: string, targetBubbleUserId: LegacyUserId): Promise<Response> {
  const signal = AbortSignal.timeout(TIME_LIMIT_MS);
  try {
    return await sendAgainIfLost(() =>
      postToFunction('chat_auth_impersonate', { targetBubbleUserId }, { userToken, signal }),
    );
  } catch {
    throw new Error(
      signal.aborted ? 'Impersonation request timed out.' : 'Impersonation service is unavailable.',
    );
  }
}
